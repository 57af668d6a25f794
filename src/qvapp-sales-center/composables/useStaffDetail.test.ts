/*
 * Tests how the staff detail loads its parts: role, staff info, latest summary, first-view summary
 * and view event. The defaults describe a user who is no operator and a staff member without a
 * summary. Each test changes one of these answers and then looks at the requests sent or the state
 * left behind. Polling and page unloading are mocked to do nothing, so each round of requests
 * comes from a load call in the test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import {
  getLatestSummary,
  getStaffDetailInfo,
  requestFirstViewSummary,
  sendViewEvent,
} from '@/api/staff-center-api'
import { getEstateRole } from '@/qv-base/http/interfaces/project'
import { voiceSales } from '@/stores/voiceSales'
import { useStaffDetail } from './useStaffDetail'

vi.mock('@/api/staff-center-api')
vi.mock('@/composables/usePoll', () => ({ usePoll: () => ({ start() {} }) }))
vi.mock('@/platform/pages', () => ({ onPageUnload() {} }))
vi.mock('@/qv-base/http/interfaces/project', () => ({ getEstateRole: vi.fn() }))
vi.mock('@/qv-base/utils/store', () => ({ getEstateInfoSync: () => ({ id: '1' }) }))
vi.mock('@/stores/voiceSales', () => ({ voiceSales: { send: vi.fn() } }))

const ok = (data: unknown) => ({ code: '0', msg: '', data }) as never
const open = () =>
  useStaffDetail(
    () => '7',
    async () => {},
  )

beforeEach(() => {
  // The reset also removes the answers set by a test, so the defaults have to be given again
  // afterwards.
  vi.resetAllMocks()
  vi.mocked(getEstateRole).mockResolvedValue(ok({ estateRole: { isOperator: 0 } }))
  vi.mocked(getStaffDetailInfo).mockResolvedValue(ok({ name: '李明', canStartVoiceSession: true }))
  vi.mocked(getLatestSummary).mockResolvedValue(ok({ hasSummary: false }))
  vi.mocked(requestFirstViewSummary).mockResolvedValue(ok({ status: 'NO_DATA' }))
  vi.mocked(sendViewEvent).mockResolvedValue(ok(null))
})

it('sends each request once when two loads overlap', async () => {
  const { load, summary } = open()
  await Promise.all([load(), load()])
  for (const request of [getStaffDetailInfo, getLatestSummary, requestFirstViewSummary, sendViewEvent])
    expect(request).toHaveBeenCalledOnce()
  // NO_DATA from the first-view request is shown as a summary with too small a sample, not as an
  // error.
  expect(summary.data?.summary.status).toBe('INSUFFICIENT_SAMPLE')
})

// An operator under tenantRole and an answer without a role must both keep the view event and the
// tracking from being sent.
it.each([{ tenantRole: { isOperator: 1 } }, null])('neither counts nor tracks the role %j', async role => {
  vi.mocked(getEstateRole).mockResolvedValue(ok(role))
  await open().load()
  expect(sendViewEvent).not.toHaveBeenCalled()
  expect(voiceSales.send).not.toHaveBeenCalled()
})

it('repeats a failed view event with the same id', async () => {
  vi.mocked(sendViewEvent).mockRejectedValueOnce(new Error('网络异常'))
  const { load } = open()
  for (let run = 0; run < 3; run++) await load()
  const ids = vi.mocked(sendViewEvent).mock.calls.map(([, { eventId }]) => eventId)
  // Three loads make two calls: the first fails, the second repeats its id and succeeds, and the
  // third has nothing left to send.
  expect(ids).toEqual([ids[0], ids[0]])
})

it('drops the staff member and the summary on a refusal, and recovers on success', async () => {
  const { load, info, summary, isRefused } = open()
  await load()
  // This refusal arrives as a resolved answer with code 403, not as a rejection. It must set
  // isRefused and leave info.error empty.
  vi.mocked(getStaffDetailInfo).mockResolvedValueOnce({ code: '403', msg: '', data: null } as never)
  await load()
  expect([isRefused.value, info.data, info.error, summary.data]).toEqual([true, undefined, '', undefined])
  await load()
  expect([isRefused.value, info.data?.name]).toEqual([false, '李明'])
})

it('shows a toast for a failure only once there is a staff member on the page', async () => {
  const { load } = open()
  vi.mocked(getStaffDetailInfo).mockRejectedValueOnce({ code: '403', msg: '无权查看该员工详情' })
  for (let run = 0; run < 3; run++) await load()
  const quiet = { isShowToast: 'none' }
  // The second load is still quiet, because the first failed and left no staff member. Its success
  // makes the third one use the default toast.
  expect(vi.mocked(getStaffDetailInfo).mock.calls.map(call => call[2])).toEqual([quiet, quiet, undefined])
})

it('fails on a running first view without a task', async () => {
  // A summary in progress needs a task to follow, so its absence must end in an error rather than
  // in endless waiting.
  vi.mocked(requestFirstViewSummary).mockResolvedValue(ok({ status: 'PROCESSING' }))
  const { load, summary } = open()
  await load()
  expect(summary.error).toBe('总结生成任务数据格式异常')
})

it('reveals a comment when the summary above it has loaded', async () => {
  const statuses: string[] = []
  const { load, summary } = useStaffDetail(
    () => '7',
    async () => void statuses.push(summary.status),
  )
  await load()
  expect(statuses).toEqual(['ready'])
})
