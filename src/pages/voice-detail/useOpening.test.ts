/*
 * Runs the opening of the page inside a mounted app, with the network calls and dialogs mocked and
 * fetchInfo replaced by a counter. What is checked is which recording gets opened and which
 * failure is shown.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { findCaseShareByToken } from '@/api/caseShareApi'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { useOpening } from './useOpening'

vi.mock('@/api/caseShareApi')
vi.mock('@/api/aiVoicePermission', () => ({ getAivoicePermission: async () => ({ data: [] }) }))
vi.mock('@/platform/dialogs')

let detail: VoiceDetail
let leave: () => void
const fetchInfo = vi.fn(async () => true)

beforeEach(() => {
  fetchInfo.mockClear()
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      // The real reload is offered beside the mocked fetchInfo, so calling it goes through the
      // real init.
      detail.offer({ ...useOpening(), fetchInfo })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  leave = () => app.unmount()
})
afterEach(() => leave())

it('loads again the recording of the list that failed, not the first', async () => {
  detail.options = { sourceType: '1', id: '1,2,3', sourceTypeId: '2' }
  await detail.commands.reload()
  expect(detail.currentId).toBe('2')
  // The list is already filled, so the second reload must keep this index and not go back to
  // sourceTypeId.
  detail.activeAudioIndex = 2
  await detail.commands.reload()
  expect(detail.currentId).toBe('3')
})

it('tells a dead link from a missing network, and never opens what the link says beside its token', async () => {
  const answer = (code: string, data?: object) =>
    vi.mocked(findCaseShareByToken).mockResolvedValueOnce({ code, msg: 'request:fail', data } as never)
  detail.options = { type: 'outside', token: 't', id: '7' }
  // Counts as unanswered, hence the retry; '500' below is an answer that refuses, hence none.
  answer('-88')
  await detail.commands.reload()
  expect(detail.failure).toMatchObject({ desc: '网络开小差～', canRetry: true })
  answer('500')
  await detail.commands.reload()
  expect(detail.failure).toMatchObject({ desc: '链接已失效，请到系统中查看', canRetry: false })
  // The link carried id 7, yet nothing was loaded while its token had no record.
  expect(fetchInfo).not.toHaveBeenCalled()
  // The id now comes from the record: 9 is opened, not 7.
  answer('0', { id: '9', tenantId: '11' })
  await detail.commands.reload()
  expect([detail.currentId, fetchInfo.mock.calls.length]).toEqual(['9', 1])
})
