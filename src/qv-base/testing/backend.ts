/** For unit tests: a back end of a few lines behind the phone's HTTP client, and what the user got to see. */
import { isMasked } from '@/platform/masked'
import { standIn } from '@/platform/phone'

export interface SentRequest {
  method: string
  /** Without host and the time that every address ends with. */
  path: string
  data: any
  header: Record<string, string>
  url: string
}
type Answer = { status?: number; code?: unknown; data?: unknown; msg?: string } | Error
export type Answers = Record<string, Answer | ((request: SentRequest) => Answer | Promise<Answer>)>

/** `answers` maps "POST /login" to an envelope; everything else answers code "0" without data. */
export function useBackend(answers: Answers = {}) {
  const requests: SentRequest[] = []
  const toasts: string[] = []

  const send = (sent: { url: string; method?: string; data?: any; header?: Record<string, string> }) => {
    const path = sent.url.replace(/^https?:\/\/[^/]+/, '').replace(/[?&]_t=\d+/, '')
    const request = { method: 'GET', header: {}, data: undefined, ...sent, path }
    if (path !== '/dc/api/v1/report') requests.push(request)
    const given = answers[`${request.method} ${path.split('?')[0]}`]
    const task = (async () => {
      const answer = (await (typeof given === 'function' ? given(request) : given)) ?? {}
      if (answer instanceof Error) throw answer
      const { status = 200, ...envelope } = answer
      return { status, data: { code: '0', data: undefined, msg: '', ...envelope }, header: {}, cookies: [] }
    })()
    return Object.assign(task, { abort() {} })
  }

  const putBack = [
    standIn('http', { send }),
    standIn('dialogs', {
      showToast: (toast: string | { title: string }) =>
        void toasts.push(typeof toast === 'string' ? toast : toast.title),
    }),
  ]
  return {
    answers,
    requests,
    toasts,
    isLoading: isMasked,
    paths: () => requests.map(({ method, path }) => `${method} ${path}`),
    end: () => putBack.forEach(put => put()),
  }
}
