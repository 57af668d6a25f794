import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from './api/crm'
import type { FollowHistory } from './api/customerHistory'
import type { Id } from './api/records'

type SaveFollow = (body: object) => Promise<{ code?: unknown }>

const holdsText = (body: unknown, text: string): boolean =>
  typeof body === 'object' && body
    ? Object.values(body).some(value => holdsText(value, text))
    : typeof body === 'string' && body.trim() === text

/**
 * Saves a follow-up only once. `load` returns the texts on record, the newest first: only one that is new since the form
 * opened can be the one whose answer was lost.
 */
export function followOnce(send: SaveFollow, load: () => Promise<(string | undefined)[]>): SaveFollow {
  const known = load().then(
    texts => texts.length,
    () => undefined,
  )
  return sentOnce(send, async (_, body) => {
    const before = await known
    if (before === undefined) return false
    const texts = await load()
    const added = texts.slice(0, texts.length - before).map(text => text?.trim())
    return added.some(text => text && holdsText(body, text)) && { code: '0' }
  })
}

export async function customerFollowTexts(customer: { oppId?: Id; cusId?: Id }) {
  const { estateId } = getCurrentIdsSync()
  const history: FollowHistory | null = dataOf(await crmApi.followHistory({ ...customer, estateId }))
  return listOf(history?.followList).map(({ followContent }) => followContent)
}
