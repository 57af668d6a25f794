/*
 * Follows a stored customer number from what is known of it to the call that is made. The first
 * table checks how masked, foreign, virtual and missing numbers are read; the other tests open the
 * dialog, confirm it and look at what was saved, dialled and noted. They share a dial mock and a
 * backend whose answers are keyed by method and path, both set up anew before a test. The last
 * test mounts the real dialog, because typed digits and leaving the page matter there.
 */
import { h } from 'vue'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { takesBack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import BindPhoneDialog from './components/BindPhoneDialog.vue'
import { provideDetail } from './context'
import { openDetail } from './testing'
import { resolveCustomerPhoneInfo, usePhoneCall } from './usePhoneCall'

// The count of the stars plays no part on the mainland: "138***46620" shows 3 + 5 digits, so 11 −
// 8 = 3 are missing. In area 00852 a masked number asks for the full 8 digits, although four of
// them are visible. Without an area, "66123456" is placed in 00853 by its digits alone.
it.each([
  ['13812346620', '', { isFull: true, missingCount: 0, internationalAreaCode: '0086' }],
  ['138****6620', '', { prefix: '138', suffix: '6620', missingCount: 4, forceFullInput: false }],
  ['138***46620', '', { prefix: '138', suffix: '46620', missingCount: 3 }],
  ['138*****620', '', { prefix: '138', suffix: '620', missingCount: 5 }],
  ['****', '0086', { prefix: '', suffix: '', missingCount: 11, forceFullInput: true }],
  ['', '', { isFull: false, missingCount: 11, forceFullInput: true }],
  ['****3456', '00852', { internationalAreaCode: '00852', missingCount: 8, forceFullInput: true }],
  ['66123456', '', { internationalAreaCode: '00853', isFull: true }],
  ['V8A-1', '', { isVirtual: true, isFull: false, forceFullInput: false }],
  ['20123456789012345', '00852', { isVirtual: true }],
])('knows of "%s" in area "%s" what is to be asked', (cusPhone, internationalAreaCode, known) => {
  // The added blanks prove that the number is trimmed before it is matched.
  expect(resolveCustomerPhoneInfo({ cusPhone: ` ${cusPhone} `, internationalAreaCode })).toMatchObject(known)
})

const dial = vi.fn()
let backend: ReturnType<typeof useBackend>
let page: ReturnType<typeof openDetail>
let call: ReturnType<typeof usePhoneCall>
let putBack: () => void

beforeEach(() => {
  // The dial mock lives outside the tests, so calls and one-time rejections left by one test would
  // otherwise reach the next.
  vi.resetAllMocks()
  backend = useBackend()
  putBack = standIn('apps', { dial })
  page = openDetail('', detail => {
    // The composable takes its detail from the context, so it is created while the page is being
    // set up.
    call = usePhoneCall()
    detail.vorId = '1'
    // A save refreshes the customer and a prediction starts the analysis, so both commands have to
    // exist on this page.
    detail.offer({ ...call.commands, refreshCustomerDetail: async () => {}, analyzeTask: vi.fn() })
  })
})
afterEach(() => {
  page.close()
  backend.end()
  putBack()
})
const complete = 'POST /customer/customer/phone/complete'
const record = 'POST /customer/follow/phone-record'
const onFile = 'GET /customer/customer/detail/info/phone'

it('keeps the completed number, dials it, and then notes the call', async () => {
  page.detail.vorData = { vorId: '1', cusPhone: '138****6620', internationalAreaCode: '0086' }
  await call.handleCallFollow()
  expect(call.dialog).toMatchObject({ visible: true, options: { prefix: '138', missingCount: 4 } })
  // A refused save has to end the confirmation before anything is dialled.
  backend.answers[complete] = { code: '400', msg: '号码不一致' }
  await call.handleBindPhoneConfirm('13800006620')
  expect(dial).not.toHaveBeenCalled()

  backend.answers[complete] = {}
  // The number is stored this time but the first dialling fails, so no call may be noted. The
  // second confirmation saves and dials again, and then the record is the last request.
  dial.mockRejectedValueOnce(new Error())
  await call.handleBindPhoneConfirm('13812346620')
  expect(backend.paths()).not.toContain(record)
  await call.handleBindPhoneConfirm('13812346620')
  expect(dial).toHaveBeenLastCalledWith('13812346620')
  expect(backend.requests.at(-1)).toMatchObject({
    data: { vorId: '1' },
    path: '/customer/follow/phone-record',
  })
})

it.each([
  [{ cusPhone: '66123456', internationalAreaCode: '00852' }, '+85266123456'],
  [{ cusPhone: '21234567', internationalAreaCode: '00852' }, '+85221234567'],
  [{ cusPhone: '91234567', internationalAreaCode: '0065' }, '+6591234567'],
  [{ cusPhone: '912345678' }, '+886912345678'],
])('dials %j as %s, and stores nothing that nobody has entered', async (stored, dialled) => {
  page.detail.vorData = { vorId: '1', ...stored }
  // The file returns the very number that the page shows, so the renewal leaves the dialog and its
  // context alone.
  backend.answers[onFile] = { data: stored }
  await call.handleCallFollow()
  expect(call.dialog.options).toMatchObject({ isFull: true, phone: dialled })
  // The dialog hands back the form with the calling code. Since the context already holds a stored
  // number, nothing is saved and the prepared form is dialled.
  await call.handleBindPhoneConfirm(dialled)
  expect(dial).toHaveBeenCalledWith(dialled)
  expect(backend.paths()).not.toContain(complete)
})

it('stores a number from elsewhere without the code that is dialled', async () => {
  page.detail.vorData = { vorId: '1', cusPhone: '****3456', internationalAreaCode: '00852' }
  await call.handleCallFollow()
  await call.handleBindPhoneConfirm('66123456')
  // The constant starts with the method while a request keeps its path separately, hence the
  // comparison by ending.
  const saved = backend.requests.find(({ path }) => complete.endsWith(path))
  expect(saved?.data).toEqual({ vorId: '1', phone: '66123456', internationalAreaCode: '00852' })
  expect(dial).toHaveBeenCalledWith('+85266123456')
})

it('calls the number that a colleague has corrected since the page was loaded', async () => {
  page.detail.vorData = { vorId: '1', cusPhone: '13812346620', internationalAreaCode: '0086' }
  let answer = () => {}
  const corrected = { cusPhone: '13900001111', internationalAreaCode: '0086' }
  // The lookup stays pending until the test calls answer, which is replaced by the real resolver
  // once the request has been made.
  backend.answers[onFile] = () => new Promise(done => (answer = () => done({ data: corrected })))
  await call.handleCallFollow()
  expect(call.dialog.options).toMatchObject({ isFull: true, phone: '13812346620' })
  // The first tap comes before the answer, so the user has only seen the old number.
  const early = call.handleBindPhoneConfirm('13812346620')
  // Before the request has gone out, answer is still the empty function and calling it would
  // release nothing.
  await vi.waitFor(() => expect(backend.paths()).toContain(onFile))
  answer()
  // The confirmation waited for the lookup, found that the dialog had moved on to another number,
  // and gave up without dialling. The dialog stays open for a second, informed tap.
  expect(await early).toBe(false)
  expect(call.dialog).toMatchObject({ visible: true, options: { isFull: true, phone: '13900001111' } })
  await call.handleBindPhoneConfirm('13900001111')
  expect(dial.mock.calls).toEqual([['13900001111']])
  expect(backend.paths()).not.toContain(complete)
})

it('calls the number on the page where the server hides its digits or does not answer', async () => {
  page.detail.vorData = { vorId: '1', cusPhone: '13812346620', internationalAreaCode: '0086' }
  // Neither a masked number nor a failed request tells of a correction, so both rounds dial what
  // the page shows.
  for (const answer of [{ data: { cusPhone: '138****6620' } }, new Error('offline')]) {
    backend.answers[onFile] = answer
    await call.handleCallFollow()
    await call.handleBindPhoneConfirm('13812346620')
  }
  expect(dial.mock.calls).toEqual([['13812346620'], ['13812346620']])
})

it('does not dial for a prediction', async () => {
  // The empty context means that no number is on file: confirming saves the given one and then
  // starts the analysis instead of a call.
  page.detail.commands.openSuperPortraitPhoneDialog({}, {})
  await call.handleBindPhoneConfirm('13812346620')
  expect([dial.mock.calls, vi.mocked(page.detail.commands.analyzeTask).mock.calls.length]).toEqual([[], 1])
})

it('keeps the digits when the number could not be saved, and calls nobody once the dialog was left', async () => {
  // Questions put to the user are answered with yes, so none can hold up the test.
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  let saved: Promise<boolean> | undefined
  const { page, root, tap } = mount({
    setup() {
      const detail = provideDetail()
      detail.offer({ refreshCustomerDetail: async () => {} })
      Object.assign(detail, { vorId: '1', vorData: { vorId: '1', cusPhone: '138****6620' } })
      const { dialog, handleBindPhoneConfirm, handleCallFollow } = usePhoneCall()
      void handleCallFollow()
      return () =>
        h(BindPhoneDialog, {
          visible: dialog.visible,
          options: dialog.options,
          'onUpdate:visible': (now: boolean) => (dialog.visible = now),
          // The promise is kept so that its result can still be awaited after the dialog has gone.
          onConfirm: (phone: string) => (saved = handleBindPhoneConfirm(phone)),
        })
    },
  })
  // One box appears for each hidden digit, and 138****6620 hides four.
  await vi.waitFor(() => expect(root.querySelectorAll('input')).toHaveLength(4))
  const boxes = [...root.querySelectorAll('input')]
  for (const box of boxes) await typeInto(box, '1')
  backend.answers[complete] = new Error('offline')
  await tap('拨打')
  // The toast marks the end of the failed save; only then does it mean something that the digits
  // are still there.
  await vi.waitFor(() => expect(backend.toasts).toHaveLength(1))
  expect([...root.querySelectorAll('input')].map(({ value }) => value)).toEqual(['1', '1', '1', '1'])

  let answer = () => {}
  backend.answers[complete] = () => new Promise(done => (answer = () => done({})))
  // While a part of the page is inert, a second tap might not count, so the test waits for that to
  // pass.
  await vi.waitFor(() => expect(root.querySelector('[inert]')).toBeNull())
  await tap('拨打')
  await vi.waitFor(() => expect(backend.requests).toHaveLength(2))
  // The user leaves while the save is still under way, and the server answers only after the
  // inputs have disappeared.
  takesBack(page)
  await vi.waitFor(() => expect(root.querySelector('input')).toBeNull())
  answer()
  // The number did reach the server, so the confirmation counts as done, yet a call must not start
  // behind a dialog that was left.
  expect(await saved).toBe(true)
  expect(dial).not.toHaveBeenCalled()
})
