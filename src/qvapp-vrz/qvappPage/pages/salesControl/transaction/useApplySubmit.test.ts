import { afterEach, expect, it, vi } from 'vitest'
import { openPage, pageStack, replacePage, usePage } from '@/platform/pages'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { useApplySubmit } from './useApplySubmit'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/pages', async original => ({
  ...(await original()),
  openPage: vi.fn(),
  replacePage: vi.fn(),
  pageStack: vi.fn(),
}))
vi.mock('@/utils/throttle', () => ({ debounce: (run: unknown) => run }))
afterEach(() => vi.resetAllMocks())

it.each([
  ['makes way for the confirmation', true, { delayHour: 24 }, [1, 1]],
  ['waits while another page is open above it', false, { delayHour: 24 }, [1, 0]],
  ['can be sent again after a refusal', true, failsWith('400'), [2, 0]],
  ['counts as sent when only its answer was lost', true, failsWith('-88'), [1, 1]],
])('a sent form %s', async (_, isOnTop, answer, expected) => {
  const { sent, saveData } = openForm(answer, isOnTop)
  await saveData()
  await saveData()
  expect([sent('/app/add').length, vi.mocked(replacePage).mock.calls.length]).toEqual(expected)
})

it.each([
  ['shows the application that stands without the change', '7', 1],
  ['is sent when the first one never arrived', null, 2],
])('a form that was changed after a lost answer %s', async (_, applyId, sentTimes) => {
  const { sent, saveData, application } = openForm(failsWith('-88'), true, applyId)
  await saveData()
  application.customers[0].address = '新地址'
  application.applyDetailReqs[0].houseId = 'other'
  await saveData()
  expect(sent('/auditing-apply')).toEqual([{ houseId: 'h' }])
  expect(sent('/app/add')).toHaveLength(sentTimes)
  expect(replacePage).not.toHaveBeenCalled()
  expect(vi.mocked(openPage).mock.calls.flat()).toEqual(
    applyId ? ['/qvapp-vrz/qvappPage/pages/salesControl/transaction/detail-unocss?applyId=7'] : [],
  )
})

// Its houses don't tell, and an earlier pledge of the same customer may look alike.
it.each([
  ['counts as sent when it is under review', ['8'], [1, 1, 0]],
  ['is sent again when only an earlier one is', ['8', '9'], [2, 0, 0]],
  ['is not sent before the earlier ones are known', undefined, [1, 0, 0]],
])('a pledge whose answer was lost %s', async (_, before, expected) => {
  const { sent, saveData, application } = openForm(failsWith('-88'), true, '7', before)
  Object.assign(application, { applyDetailReqs: [], detailApplyType: 40 })
  await saveData()
  await saveData()
  const moves = [replacePage, openPage].map(move => vi.mocked(move).mock.calls.length)
  expect([sent('/app/add').length, ...moves]).toEqual(expected)
})

function openForm(answer: unknown, isOnTop: boolean, applyId: string | null = '7', pledges?: string[]) {
  const pledgePage = (ids: string[]) => ({ data: ids.map(id => ({ applyId: id, detailApplyType: 40 })) })
  const sent = answerWith({
    '/app/add': answer,
    '/auditing-apply': applyId,
    '/deal-apply-page': vi
      .fn(() => pledgePage(['8', '9']))
      .mockImplementationOnce(() => (pledges ? pledgePage(pledges) : (failsWith('-88')() as never))),
    '/app/detail': ({ applyId: id }: { applyId: string }) => ({
      customers: [{ oppId: id === '8' ? '2' : '1' }],
    }),
  })
  const application = {
    customers: [{ oppId: '1', name: '', phones: '', address: '' }],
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
