import { storage } from '@/platform/storage'
import { isUnanswered } from '@/qv-base/http/failure'
import type { ServiceAnswer } from '@/qv-base/http/serviceRequest'
import { sleep } from '@/qv-base/utils/tools'
import { userScope } from './scopedStorage'

const key = '_QV_LAST_ANSWERS'

/** Those of the current user in the current project: the next user's first response replaces all of them. */
function lastAnswers(): Record<string, unknown> {
  const kept = storage.get<{ scope: string; answers: Record<string, unknown> }>(key)
  return kept && kept.scope === userScope() ? kept.answers : {}
}
export const hasLastAnswer = (name: string) => name in lastAnswers()
export const lastAnswer = <T>(name: string) => lastAnswers()[name] as T | undefined

/** On a dead line a request fails only after a minute. This is when to show what is known meanwhile. */
export const untilTooSlow = () => sleep(3000)

/** When `request` takes too long, the known value holds until the next load. */
export const orKnown = <T>(request: Promise<T>, known: () => T | undefined): Promise<T> =>
  Promise.race([request, untilTooSlow().then(() => known() ?? request)])

/**
 * For what decides which entrances show: without a network the last response stands in. `keep` leaves out what no
 * entrance needs.
 */
export async function orLastAnswer<T>(
  name: string,
  request: () => Promise<ServiceAnswer<T>>,
  keep = (data: T) => data,
): Promise<ServiceAnswer<T>> {
  const scope = userScope()
  const answer = await request()
  // The session has moved on meanwhile.
  if (!scope || scope !== userScope()) return answer
  const answers = lastAnswers()
  if (!answer.error) {
    storage.set(key, { scope, answers: { ...answers, [name]: keep(answer.data as T) } })
    return answer
  }
  if (!isUnanswered(answer.error) || !(name in answers)) return answer
  return { error: undefined, data: answers[name] as T, result: {} }
}

/** The data of `orLastAnswer`, which doesn't wait for a dead line. */
export const quickAnswer = <T>(name: string, request: () => Promise<ServiceAnswer<T>>) =>
  orKnown(
    orLastAnswer(name, request).then(({ data }) => data),
    () => lastAnswer<T>(name),
  )
