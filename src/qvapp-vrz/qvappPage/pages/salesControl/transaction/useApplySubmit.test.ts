import { afterEach, expect, it, vi } from 'vitest'
import { pageStack, replacePage, usePage } from '@/platform/pages'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { useApplySubmit } from './useApplySubmit'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/pages', async original => ({
  ...(await original()),
  replacePage: vi.fn(),
  pageStack: vi.fn(),
}))
vi.mock('@/utils/throttle', () => ({ debounce: (run: unknown) => run }))
afterEach(() => vi.resetAllMocks())

it.each([
  ['makes way for the confirmation', true, { delayHour: 24 }, [1, 1]],
  ['waits while another page is open above it', false, { delayHour: 24 }, [1, 0]],
  ['can be sent again after a refusal', true, failsWith('400'), [2, 0]],
])('a sent form %s', async (_, isOnTop, answer, expected) => {
  const { sent, saveData } = openForm(answer, isOnTop)
  await saveData()
  await saveData()
  expect([sent('/app/add').length, vi.mocked(replacePage).mock.calls.length]).toEqual(expected)
})

// An earlier pledge of the same customer may look alike.
it.each([
  ['was stored', ['9'], 1],
  ['never arrived', [], 2],
])('stores a pledge once whose first request %s', async (_, added, taps) => {
  const rows = ['8']
  const { sent, saveData, application } = openForm(
    vi.fn().mockImplementationOnce(() => (rows.push(...added), failsWith('-88')())),
    true,
    () => rows,
  )
  Object.assign(application, { applyDetailReqs: [], detailApplyType: 40 })
  for (let tap = 0; tap < taps; tap++) await saveData()
  expect([sent('/app/add').length, vi.mocked(replacePage).mock.calls.length]).toEqual([taps, 1])
})

function openForm(answer: unknown, isOnTop: boolean, pledges: () => string[] = () => []) {
  const sent = answerWith({
    '/app/add': answer,
    '/deal-apply-page': () => ({
      data: pledges().map(applyId => ({ applyId, detailApplyType: 40, customers: [{ name: '周宁' }] })),
    }),
  })
  const application = {
    customers: [{ oppId: '1', name: '周宁', phones: '', address: '' }],
    applyDetailReqs: [{ houseId: 'h' }],
    detailApplyType: 50 as const,
  }
  const { result } = mountSetup(() => {
    const { entry } = usePage()
    const other = { ...entry, id: -1 }
    vi.mocked(pageStack).mockReturnValue([isOnTop ? entry : other])
    vi.mocked(replacePage).mockImplementation(async () => {
      vi.mocked(pageStack).mockReturnValue([other])
      return { ok: true } as any
    })
    return useApplySubmit({
      check: () => undefined,
      application: () => structuredClone(application),
      successQuery: () => ({}),
    })
  })
  return { sent, application, saveData: result.saveData as unknown as () => Promise<unknown> }
}
