import { pankeSopApi, type PankeSop } from '@/api/pankeApi'
import { showToast } from '@/platform/dialogs'
import { pageUrl } from '@/platform/pages'
import type { SopAsked } from './commands'
import { useDetail } from './context'
import { isSopOver, isSummary, sopJump, sopPages } from './todoRules'

/** The way into a guided review of the customer: a new one, or the one that was begun. */
export function useGuidedReviews() {
  const detail = useDetail()
  const { commands } = detail

  async function startNewSop(asked: SopAsked) {
    const { error, data } = await pankeSopApi.sopStage({ vorId: detail.vorId })
    if (error) return
    if (!data?.bizId) return void showToast('无需盘客')
    processAbsentSopJump({ ...asked, stage: data.stage ?? 1, bizId: data.bizId })
  }

  function processExistSopJump({ customerId, todoId, showIgnore = true }: SopAsked, sop: Partial<PankeSop>) {
    const jump = sopJump(sop, { vorId: detail.vorId, customerId })
    if (!jump) return void startNewSop({ customerId, todoId, showIgnore })
    const { kind: type, url } = jump
    commands.showEvent({
      type,
      verifyInfo: { url },
      todoId,
      showIgnore,
      vorId: detail.vorId,
      cusId: detail.aiVoiceId,
    })
  }

  function processAbsentSopJump({
    customerId,
    todoId,
    showIgnore = true,
    stage = 0,
    bizId,
  }: SopAsked & { stage?: number; bizId?: string }) {
    const query = { id: detail.vorId, customerId, stage, type: 3, visitId: bizId }
    commands.showEvent({
      type: 'research-customer',
      verifyInfo: { url: pageUrl(sopPages.splash, query) },
      todoId,
      showIgnore,
      vorId: detail.vorId,
      cusId: detail.aiVoiceId,
    })
  }

  async function lastSop() {
    const { error, data } = await pankeSopApi.lastPankeSop({ vorId: detail.vorId })
    return error ? undefined : (data ?? {})
  }

  /** A summary stays the last review until it is confirmed: the page offers it once by itself. */
  let offeredSummaryId: string | undefined
  const isOffered = ({ id }: Partial<PankeSop>) => id === offeredSummaryId

  function offerReview(asked: SopAsked, sop: Partial<PankeSop>) {
    if (isSummary(sop)) offeredSummaryId = sop.id
    return sop.id ? processExistSopJump(asked, sop) : startNewSop(asked)
  }

  async function showReceptionPopup(asked: SopAsked) {
    const sop = await lastSop()
    if (sop) await offerReview(asked, sop)
  }

  /** The toolbar's way in. */
  async function startSop() {
    const sop = await lastSop()
    if (!sop) return
    const asked = { customerId: detail.aiVoiceId, showIgnore: false }
    await (isSopOver(sop) ? startNewSop(asked) : offerReview(asked, sop))
  }

  return { lastSop, offerReview, isOffered, commands: { showReceptionPopup, startSop } }
}
