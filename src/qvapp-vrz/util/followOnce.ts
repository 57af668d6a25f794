import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { getCurrentIdsSync, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from './api/crm'
import type { FollowHistory } from './api/customerHistory'
import type { Id } from './api/records'

/** Follow-ups have no id; their time tells them apart. */
interface FollowNote {
  text?: string
  by?: string
  time?: string
}

const holdsText = (body: unknown, text: string): boolean =>
  typeof body === 'object' && body
    ? Object.values(body).some(value => holdsText(value, text))
    : typeof body === 'string' && body.trim() === text

/** Saves a follow-up only once. Called when the form opens; `load` returns the follow-ups on record. */
export function followOnce<R>(send: (body: object) => Promise<R>, load: () => Promise<FollowNote[]>) {
  const notes = useLoad(load)
  // The user has asked for nothing yet, so a refusal's toast would only confuse.
  void notes.load().then(isLoaded => isLoaded || showToast(''))
  return createdOnce({
    send,
    list: () => notes,
    key: note => JSON.stringify(note),
    isOwn: ({ text, by }, body) =>
      !!text?.trim() && by === getSessionUser().userName && holdsText(body, text.trim()),
  })
}

export async function customerFollows(customer: { oppId?: Id; cusId?: Id }): Promise<FollowNote[]> {
  const { estateId } = getCurrentIdsSync()
  const history: FollowHistory | null = dataOf(await crmApi.followHistory({ ...customer, estateId }))
  return listOf(history?.followList).map(({ followContent, saleName, followTime }) => ({
    text: followContent,
    by: saleName,
    time: followTime,
  }))
}
