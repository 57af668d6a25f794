/*
 * Sends deal forms through `useApplySubmit` and checks how often a request goes out, whether the
 * confirmation page replaces the form, and which toasts appear. `openForm` builds the form
 * together with a small server whose pending applications come from the test's `pending` callback.
 * Lost answers are the main subject: the next save has to find out from those applications whether
 * the earlier request was carried out.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { showToast } from '@/platform/dialogs'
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

// The last column holds the requests to `/app/add` and the page replacements after two saves. A
// form that was sent goes out once even if the confirmation can't open yet, while a refused one
// goes out twice.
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
  // Application 8 was there before the first request and has the same customers and type. Only a
  // row that is new since then, 9, may count as the stored pledge.
  const rows = ['8']
  const { sent, saveData, application } = openForm(
    vi.fn().mockImplementationOnce(() => (rows.push(...added), failsWith('-88')())),
    true,
    () => rows,
  )
  // Without a house the submission looks among the pledges instead of asking who holds the house,
  // and type 40 matches the rows listed there.
  Object.assign(application, { applyDetailReqs: [], detailApplyType: 40 })
  for (let tap = 0; tap < taps; tap++) await saveData()
  expect([sent('/app/add').length, vi.mocked(replacePage).mock.calls.length]).toEqual([taps, 1])
})

// The numbers are requests, page replacements and toasts that mention 撤销. Changing a name or
// removing a buyer still leaves a shared `oppId`, so the holder counts as the user's own.
// Appending '0' turns the ids 1 and 2 into 10 and 20, nothing is shared, and no such toast
// appears.
it.each<[string, (application: Application) => unknown, number[]]>([
  ['takes its own application for the sent one', () => {}, [1, 1, 0]],
  ['says so when it has been changed since', ({ customers }) => (customers[0].name = '周宁宁'), [2, 0, 1]],
  ['says so when a buyer has been removed since', ({ customers }) => customers.pop(), [2, 0, 1]],
  [
    "leaves a colleague's to the server's message",
    ({ customers }) => customers.forEach(one => (one.oppId += '0')),
    [2, 0, 0],
  ],
])('a form whose house is held since a lost answer %s', async (_, change, expected) => {
  const held: string[] = []
  let isReachable = false
  // The first request takes the house although its answer is lost; later ones are refused because
  // the house is held.
  const add = vi
    .fn(failsWith('400', '该房源已被占用，请重新选择房源'))
    .mockImplementationOnce(() => (held.push('9'), failsWith('-88')()))
  // While this throws, the look-up after the first save fails as well, so the question is left to
  // the second save.
  const { sent, saveData, application } = openForm(add, true, () => {
    if (!isReachable) throw { code: '-88' }
    return held
  })
  await saveData()
  isReachable = true
  change(application)
  await saveData()
  const explained = toasts().filter(text => text.includes('撤销'))
  expect([sent('/app/add').length, vi.mocked(replacePage).mock.calls.length, explained.length]).toEqual(
    expected,
  )
})

// Application 9 holds the house before anything is sent, so finding it after a lost answer proves
// nothing about the new request. A failed first look-up must not be read as a free house either.
it.each([
  ['is refused, with the reason', '400', ['您对该房源的申请已提交，修改前请先撤销']],
  ['does not pass for sent when its request is lost', '-88', []],
  ['does not pass for sent when the first look-up fails, too', '-88', [], '500'],
  ['is sent although the look-up gets no answer', '400', [], '-98'],
])('a resubmission for a house that an earlier one holds %s', async (_, code, expected, refusal = '') => {
  const held = vi.fn(() => ['9'])
  // Only the first look-up fails; later ones find 9 again.
  if (refusal)
    held.mockImplementationOnce(() => {
      throw { code: refusal }
    })
  const { saveData, sent } = openForm(failsWith(code), true, held, true)
  await saveData()
  expect([toasts(), vi.mocked(replacePage).mock.calls]).toEqual([expected, []])
  expect(sent('/app/add')).toHaveLength(1)
})

const toasts = () =>
  vi.mocked(showToast).mock.calls.map(([toast]) => (typeof toast === 'string' ? toast : toast.title))

type Application = ReturnType<typeof openForm>['application']

function openForm(
  answer: unknown,
  isOnTop: boolean,
  pending: () => string[] = () => [],
  isResubmission = false,
) {
  // The form works on copies of these, so a test can change its application without changing what
  // the server has stored.
  const customers = [
    { oppId: '1', name: '周宁' },
    { oppId: '2', name: '周敏' },
  ]
  const sent = answerWith({
    '/app/add': answer,
    '/auditing-apply': () => pending().at(-1),
    '/app/detail': { detailApplyType: 50, customers },
    '/deal-apply-page': () => ({
      data: pending().map(applyId => ({ applyId, detailApplyType: 40, customers })),
    }),
  })
  const application = {
    customers: customers.map(one => ({ ...one, phones: '', address: '' })),
    applyDetailReqs: [{ houseId: 'h' }],
    detailApplyType: 50 as const,
  }
  const { result } = mountSetup(() => {
    const { entry } = usePage()
    const other = { ...entry, id: -1 }
    vi.mocked(pageStack).mockReturnValue([isOnTop ? entry : other])
    // The form leaves the top of the stack once it has been replaced, as in real navigation.
    vi.mocked(replacePage).mockImplementation(async () => {
      vi.mocked(pageStack).mockReturnValue([other])
      return { ok: true } as any
    })
    return useApplySubmit({
      check: () => undefined,
      // Cloning at each save keeps a later change by the test out of an application that was
      // already sent.
      application: () => structuredClone(application),
      successQuery: () => ({}),
      isResubmission,
    })
  })
  // With `debounce` mocked away this is the save itself, whose promise the tests await; the cast
  // tells the compiler so.
  return { sent, application, saveData: result.saveData as unknown as () => Promise<unknown> }
}
