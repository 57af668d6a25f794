import { showToast } from '@/platform/dialogs'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from './api/crm'
import type { FollowHistory } from './api/customerHistory'
import type { Id } from './api/records'

type Texts = (string | undefined)[]
type SaveFollow = (body: object) => Promise<{ code?: unknown }>

const holdsText = (body: unknown, text: string): boolean =>
  typeof body === 'object' && body
    ? Object.values(body).some(value => holdsText(value, text))
    : typeof body === 'string' && body.trim() === text

const countOf = (texts: Texts, text: string) => texts.filter(one => one?.trim() === text.trim()).length

/**
 * Saves a follow-up only once. `load` returns the texts on record, in any order. After a lost answer, a text that occurs
 * more often than when the form opened means that the follow-up was saved.
 */
export function followOnce(send: SaveFollow, load: () => Promise<Texts>): SaveFollow {
  // The user has asked for nothing yet, so a refusal's toast would only confuse.
  const known = load().catch(() => void showToast(''))
  return sentOnce(send, async (_, body) => {
    const before = await known
    if (!before) return false
    const now = await load()
    const isNew = (text: string) => countOf(now, text) > countOf(before, text)
    return now.some(text => text?.trim() && holdsText(body, text.trim()) && isNew(text)) && { code: '0' }
  })
}

export async function customerFollowTexts(customer: { oppId?: Id; cusId?: Id }) {
  const { estateId } = getCurrentIdsSync()
  const history: FollowHistory | null = dataOf(await crmApi.followHistory({ ...customer, estateId }))
  return listOf(history?.followList).map(({ followContent }) => followContent)
}
