import { vi } from 'vitest'
import { noteOutcome } from '@/qv-base/http/failure'
import { subAppHttp } from '@/vorenza/qv-base/http'

/** Answers the module's requests by the end of their path; others get no data. A function may throw a failure. */
export function answerWith(answers: Record<string, unknown>) {
  const sent: { url: string; params: any }[] = []
  for (const verb of ['GET', 'POST', 'PUT', 'DELETE'] as const)
    vi.spyOn(subAppHttp, verb).mockImplementation(async ({ url = '', params }): Promise<any> => {
      sent.push({ url, params })
      const answer = Object.entries(answers).find(([end]) => url.endsWith(end))?.[1] ?? null
      try {
        return { code: '0', msg: '', data: typeof answer === 'function' ? await answer(params) : answer }
      } catch (failure) {
        noteOutcome({ method: verb }, failure)
        throw failure
      }
    })
  /** The parameters of the requests whose path ends so. */
  return (end: string) => sent.filter(({ url }) => url.endsWith(end)).map(({ params }) => params)
}

export const failsWith =
  (code: string, msg = '') =>
  () =>
    Promise.reject({ code, msg, data: {} })
