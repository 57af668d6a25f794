/*
 * Lists and edits the user's quick phrases. The methods share one helper, which adds the service
 * path and the user's phone to each request.
 */
import { vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import { getSessionUser } from '../utils/gutils'
import type { Id } from '../utils/storage'

export interface QuickPhraseRecord {
  id: Id
  content: string
}

/**
 * `salePhone` is spread last, so `params` cannot override it. It is read at each call, and a
 * session without a phone sends an empty string.
 */
const request = <T = unknown>(method: string, path: string, params: object = {}) =>
  vrzRequest<T>(`${vrzServicePrefixes.vazavivCrm}/crm/follow-quick-phrase/v1${path}`, method, {
    ...params,
    salePhone: getSessionUser().phone ?? '',
  })

export const quickPhraseApi = {
  getQuickPhraseList: () => request<QuickPhraseRecord[] | null>('GET', '/list'),
  addQuickPhrase: (content: string) => request<QuickPhraseRecord | null>('POST', '/add', { content }),
  updateQuickPhrase: (id: Id, content: string) => request('POST', '/update', { id: String(id), content }),
  deleteQuickPhrase: (id: Id) => request('POST', '/delete', { id: String(id) }),
  // Ids travel as text in the order given: [3, 1] is sent as ['3', '1'].
  sortQuickPhrase: (ids: Id[]) => request('POST', '/sort', { ids: ids.map(String) }),
}
