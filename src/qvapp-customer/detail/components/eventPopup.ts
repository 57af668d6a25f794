import type { VorId } from '@/api/customerApi'
import { pankeSopApi, type PankeSop } from '@/api/pankeApi'
import { pageUrl } from '@/platform/pages'
import { sopPages, type SopPrompt } from '../todoRules'

/** Something that waits for the user's decision. */
export interface EventPopupOptions {
  type: SopPrompt | 'house-notes' | 'bind-audio' | 'fill-form' | 'aivoice-no-level-two'
  /** The reminder that it stands for. */
  todoId?: string
  /** Whether the event may be ignored; true when absent. */
  showIgnore?: boolean
  /** The page that handles it. */
  verifyInfo?: { url?: string }
  /** Over the kinds of contacts to choose from, the contact itself, and what follows once they are saved. */
  title?: string
  params?: Record<string, any>
  onSuccess?(): void
  vorId?: VorId
  /** Of the badge service. */
  cusId?: string
}

/** One line for each part of the title. */
export function level2TitleText(title?: string): string {
  const text = title || '录音已上传，请选择沟通类型'
  if (text.includes('\n')) return text
  for (const comma of ['，', ',']) if (text.includes(comma)) return text.split(comma).join('\n')
  return text.replace(/(\d{4}-\d{2}-\d{2} \d{2}:\d{2}:\d{2})\s+/, '$1\n')
}

type Target = { url: string } | { toast: string } | undefined
const nothingToReview: Target = { toast: '无需盘客' }

/** Where a typed (4) or a voice (3) review begins or goes on; undefined when that is not known. */
export async function reviewTarget(type: 3 | 4, vorId: VorId, cusId = ''): Promise<Target> {
  const [{ data: at }, { error, data }] = await Promise.all([
    pankeSopApi.sopStage({ vorId }),
    pankeSopApi.lastPankeSop({ vorId, type }),
  ])
  if (error) return undefined
  const sop: Partial<PankeSop> = data ?? {}
  const bizId = at?.bizId ?? ''
  const customer = { id: vorId, customerId: cusId }

  if (type === 4) {
    if (sop.id && !sop.sopFinished) {
      const query = { ...customer, visitId: sop.visitId, stage: 1, type, sopId: sop.id }
      return { url: pageUrl(sopPages.index, query) }
    }
    if (!bizId) return nothingToReview
    return { url: pageUrl(sopPages.index, { ...customer, visitId: bizId, stage: 1, type }) }
  }

  const stage = Number(sop.stage ?? 0)
  if (sop.id && stage <= 1) {
    const query = { ...customer, stage: stage + 1, sopId: sop.id, visitId: sop.visitId, type }
    return { url: pageUrl(sopPages.splash, query) }
  }
  if (sop.id && !sop.analysisFinished) return { url: pageUrl(sopPages.record, { id: sop.id, vorId }) }
  if (!bizId) return nothingToReview
  return {
    url: pageUrl(sopPages.splash, { ...customer, visitId: bizId, stage: at?.stage ?? 1, type }),
  }
}
