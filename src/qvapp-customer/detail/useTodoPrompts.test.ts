/*
 * Tests which prompt useTodoPrompts raises when the customer has been loaded. Each test runs the
 * composable in a detail page with a fake backend, puts reminders or a tapped one on page.detail,
 * and looks at the popups, commands, toasts and requests that follow. showEvent and
 * handleRefreshTrack replace commands of the page, so their calls serve as evidence. The
 * composable remembers things between loads, which is why several tests trigger the load more than
 * once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { fetchPermission } from './permission'
import { openDetail } from './testing'
import { useTodoPrompts } from './useTodoPrompts'

/**
 * The reminder that asks for the kind of a contact. Tests add the contact below as its params, in
 * the form of a JSON string.
 */
const kinds = { id: '31', linkCode: 'aivoice_no_level_two', title: '', status: 0 }
const contact = { vorId: '1', id: '61', type: 'aivoice', visitId: '5' }
const options = '/customer/customer/detail/communication-types'

let backend: ReturnType<typeof useBackend>
let page: ReturnType<typeof openDetail>
let prompts: ReturnType<typeof useTodoPrompts>
const showEvent = vi.fn()
const handleRefreshTrack = vi.fn(async () => {})

beforeEach(() => {
  // The two mocks outlive a single test. Without clearing them, toHaveBeenCalledOnce would count
  // calls from earlier tests too.
  showEvent.mockClear()
  handleRefreshTrack.mockClear()
  backend = useBackend({
    [`GET ${options}`]: {
      data: {
        level1TypeCode: 'interview',
        level1TypeName: '面谈',
        level2Types: [{ code: 'a', name: '首次接待' }],
      },
    },
  })
  page = openDetail('?id=1', detail => {
    // Runs inside the setup callback because useTodoPrompts takes the detail from its context and
    // subscribes to loaded right away.
    prompts = useTodoPrompts()
    detail.offer({ ...prompts.commands, showEvent, refreshTodoList: async () => {}, handleRefreshTrack })
    Object.assign(detail, { vorId: '1', aiVoiceId: '2' })
  })
  page.show()
})
afterEach(() => {
  page.close()
  backend.end()
})

const run = () => page.detail.loaded.trigger()
const popup = () => prompts.stagePopups.level2Type

it('asks for the kind of a contact once, and says when it is not saved', async () => {
  page.detail.hintList = [{ ...kinds, params: JSON.stringify(contact) }]
  await run()
  expect(popup()).toMatchObject({ visible: true, options: [{ key: 'a', label: '首次接待' }] })

  // A choice of [''] counts as none and brings the first toast. The failed POST brings the other
  // two, and the popup stays open for another try.
  await prompts.confirmStageLevel2TypePopup([''])
  backend.answers[`POST ${options}`] = { code: '500' }
  await prompts.confirmStageLevel2TypePopup(['a'])
  expect(backend.toasts).toEqual(['请选择沟通类型', '网络开小差～', '提交失败'])
  expect(popup().visible).toBe(true)

  delete backend.answers[`POST ${options}`]
  await prompts.confirmStageLevel2TypePopup(['a'])
  // The choice is sent together with the fields of the contact, and the reminder is finished after
  // that, hence the last but one request here and the last one below.
  expect(backend.requests.at(-2)?.data).toEqual({ ...contact, level1Type: 'interview', level2Types: ['a'] })
  expect(backend.paths().at(-1)).toBe('POST /customer/todo/31/finish')
  expect(handleRefreshTrack).toHaveBeenCalledOnce()
  // The list still holds the same reminder with status 0, so it is the composable that has to
  // remember the contact as answered.
  await run()
  expect(popup().visible).toBe(false)
})

it('keeps the choice when the answer to an earlier load of the record comes late', async () => {
  const answer = backend.answers[`GET ${options}`]
  // Collects the resolvers in the order of the requests, so that the test can answer the second
  // load before the first.
  const waiting: (() => void)[] = []
  backend.answers[`GET ${options}`] = () =>
    new Promise(resolve => waiting.push(() => resolve(answer as object)))
  page.detail.hintList = [{ ...kinds, params: JSON.stringify(contact) }]
  const runs = [run(), run()]
  await vi.waitFor(() => expect(waiting).toHaveLength(2))
  waiting[1]()
  await runs[1]
  // The user chooses between the two answers. If the late one were applied, it would build the
  // popup anew and lose this choice.
  popup().selected = ['a']
  waiting[0]()
  await runs[0]
  expect(popup()).toMatchObject({ visible: true, selected: ['a'] })
})

it('leaves the popup of the next contact open when an earlier one is saved late', async () => {
  let save: ((isSaved: boolean) => void) | undefined
  const { commands } = page.detail
  // The save stays pending until the test calls save. Meanwhile the popup is closed for 'visit'
  // and opened for 'call', so a late success that closed whatever is open would hit the wrong
  // contact.
  page.detail.offer({ handleConfirmManualLevel2Popup: () => new Promise(resolve => (save = resolve)) })
  commands.openStageManualLevel2TypePopup({ trackKey: 'visit' })
  const saved = prompts.confirmStageManualLevel2TypePopup(['a'])
  await vi.waitFor(() => expect(save).toBeTruthy())
  prompts.stagePopups.manualLevel2Type.visible = false
  commands.openStageManualLevel2TypePopup({ trackKey: 'call' })
  save!(true)
  await saved
  expect(prompts.stagePopups.manualLevel2Type).toMatchObject({ visible: true, trackKey: 'call' })
})

it('does not call it "nothing to review" when the request failed', async () => {
  // The message of the server has to be the only toast; a failure says nothing about whether there
  // is something to review.
  backend.answers['POST /panke/panke/sop/v2/1/stage'] = { code: '500', msg: '服务繁忙' }
  await page.detail.commands.startSop()
  expect(backend.toasts).toEqual(['服务繁忙'])
})

it.each(['answered', 'closed'])('forgets the reminder it was opened for once that is %s', async how => {
  page.detail.todoEntry = { linkCode: kinds.linkCode, todoId: '31', todoParams: JSON.stringify(contact) }
  await run()
  expect(prompts.stagePopups.manualLevel2Type.visible).toBe(true)
  if (how === 'answered') await prompts.confirmStageManualLevel2TypePopup(['a'])
  else prompts.stagePopups.manualLevel2Type.visible = false
  // Vue has run its pending watchers by the time nextTick resolves, so whatever reacts to the
  // closed popup is done before the second load.
  await nextTick()
  await run()
  expect(prompts.stagePopups.manualLevel2Type.visible).toBe(false)
})

// The first row has no parameters at all. The second parses, but lacks vorId, id and visitId.
it.each([
  ['', '缺少待办参数'],
  ['{"type":"aivoice"}', '缺少沟通信息'],
])('says what a reminder with the parameters "%s" lacks', async (params, toast) => {
  page.detail.hintList = [{ ...kinds, params }]
  await run()
  expect(backend.toasts).toEqual([toast])
})

it('asks only about new reminders after the page has read again by itself', async () => {
  const hint = { id: '31', linkCode: 'aivoice_visit_new', title: '', status: 0 }
  page.detail.hintList = [hint, { ...hint, id: '30', linkCode: 'other' }]
  await run()
  // Reminder 31 was open at the first load, so the reread leaves it out and the count stays at
  // one. Once 32 is added, it is the only one left to ask about.
  page.detail.hintList = [hint]
  await page.detail.loaded.trigger({ isReread: true })
  expect(showEvent).toHaveBeenCalledOnce()
  page.detail.hintList = [hint, { ...hint, id: '32' }]
  await page.detail.loaded.trigger({ isReread: true })
  expect(showEvent.mock.lastCall![0]).toMatchObject({ todoId: '32' })
})

const review = { id: '31', linkCode: 'panke_cus_sale_perfect', title: '', status: 0 }
const memo = { id: '32', linkCode: 'memo_reminder', title: '', status: 1 }
const lastSop = 'GET /panke/panke/sop/last-panke-sop'

// An open review holds the memo back, as handleTodoList returns after offering it. With only the
// memo in the list, the memo follows the summary in the same load. A failed request ends the run
// before the memo, while someone who is no manager skips the reviews and gets the memo at once.
it.each<[name: string, state: object, sop: object, events: string[], memos: number]>([
  [
    'a summary to look at',
    { isManager: true, hasSop: true, hintList: [memo] },
    { data: { id: '38', stage: 3, status: 2 } },
    ['summary-finish'],
    1,
  ],
  ['a visit to review', { isManager: true, hasSop: true }, {}, ['research-customer'], 0],
  [
    'a review that goes on',
    { isManager: true, hasSop: true, hintList: [memo] },
    { data: { id: '38', stage: 2 } },
    [],
    1,
  ],
  ['a failed request', { isManager: true, hasSop: true }, { code: '500' }, [], 0],
  ['no manager', { hasSop: true }, { data: { id: '38', stage: 3, status: 2 } }, [], 1],
])('with %s', async (_, state, sop, events, memos) => {
  const onHintTap = vi.fn()
  page.detail.offer({ onHintTap })
  Object.assign(page.detail, { hintList: [review, memo], ...state })
  backend.answers[lastSop] = sop
  backend.answers['POST /panke/panke/sop/v2/1/stage'] = { data: { stage: 1, bizId: '61' } }
  await run()
  await run()
  // The set ignores repeats, since an open review may be offered at both loads. The memo is
  // counted exactly, as it must come up once.
  expect(new Set(showEvent.mock.calls.map(([event]) => event.type))).toEqual(new Set(events))
  expect(onHintTap).toHaveBeenCalledTimes(memos)
})

it('opens a new memo without offering the same summary again', async () => {
  const onHintTap = vi.fn()
  page.detail.offer({ onHintTap })
  Object.assign(page.detail, { isManager: true, hasSop: true, hintList: [review] })
  backend.answers[lastSop] = { data: { id: '38', stage: 3, status: 2 } }
  await run()
  await run()
  // After this empty load no reminder is known as open, so the reread treats both as new. The
  // summary is still remembered as offered, and that lets the run get as far as the memo.
  page.detail.hintList = []
  await run()
  const added = { ...memo, status: 0 }
  page.detail.hintList = [review, added]
  await page.detail.loaded.trigger({ isReread: true })
  expect(showEvent).toHaveBeenCalledOnce()
  expect(onHintTap.mock.calls).toEqual([[added]])
})

it('opens an open memo behind a finished one, and nothing more once that is finished too', async () => {
  const onHintTap = vi.fn()
  page.detail.offer({ onHintTap })
  const next = { ...memo, id: '33', status: 0 }
  // The first load opens 32 although it is done, the second prefers the open 33, and the third
  // finds none open and does not go back to 32.
  for (const hintList of [[memo], [memo, next], [memo, { ...next, status: 1 }]]) {
    page.detail.hintList = hintList
    await run()
  }
  expect(onHintTap.mock.calls).toEqual([[memo], [next]])
})

it.each([
  ['memo_reminder', 0],
  ['memo_reminder', 1],
  ['panke_cus_sale_perfect', 0],
])('opens a tapped %s of status %s before anything else, once', async (linkCode, status) => {
  const opened: string[] = []
  const note = ({ linkCode }: { linkCode: string }) => void opened.push(linkCode)
  // This command receives ids and no reminder, so it notes the review itself. That way opened
  // holds a link code for either kind of tap.
  const showReceptionPopup = async () => note(review)
  page.detail.offer({ onHintTap: note, showReceptionPopup })
  page.detail.hintList = [
    { ...kinds, id: '30', params: JSON.stringify(contact) },
    review,
    { ...memo, status },
  ]
  const todoId = page.detail.hintList.find(todo => todo.linkCode === linkCode)!.id
  page.detail.todoEntry = { linkCode, todoId, todoParams: '{}' }
  await run()
  // The contact reminder 30 waits during the first load. The tap is forgotten by then, so the
  // second load shows the popup for it and opens nothing else.
  expect([opened, popup().visible]).toEqual([[linkCode], false])
  await run()
  expect([opened, popup().visible]).toEqual([[linkCode], true])
})

it('leaves a tapped review that is done alone', async () => {
  const showReceptionPopup = vi.fn()
  page.detail.offer({ showReceptionPopup })
  // The tapped id matches, but status 1 means that the review is no longer open.
  page.detail.hintList = [{ ...review, status: 1 }]
  page.detail.todoEntry = { linkCode: review.linkCode, todoId: review.id, todoParams: '{}' }
  await run()
  expect(showReceptionPopup).not.toHaveBeenCalled()
})

it('does not offer the summary of a tapped review again', async () => {
  Object.assign(page.detail, { isManager: true, hasSop: true, hintList: [review] })
  page.detail.todoEntry = { linkCode: review.linkCode, todoId: review.id, todoParams: '{}' }
  backend.answers[lastSop] = { data: { id: '38', stage: 3, status: 2 } }
  await run()
  // openTodo does not wait for the reception popup, so the load can be over before showEvent has
  // been called.
  await vi.waitFor(() => expect(showEvent).toHaveBeenCalledOnce())
  await run()
  expect(showEvent).toHaveBeenCalledOnce()
})

it('settles the reviews of a project that has none, and of no other when the request fails', async () => {
  Object.assign(page.detail, { hintList: [review, { ...review, id: '33' }], isManager: true })
  const finished = () => backend.paths().filter(path => path.endsWith('/finish'))
  for (const answer of [{ code: '500' }, { data: false }]) {
    // In the second round this proves that the failed permission request finished nothing. Only
    // the answer false, which makes hasSop false, settles both reviews.
    expect(finished()).toEqual([])
    backend.answers['GET /panke/panke/sop/has-auth'] = answer
    page.detail.hasSop = (await fetchPermission()).hasSop
    await run()
  }
  expect(finished()).toEqual(['POST /customer/todo/31/finish', 'POST /customer/todo/33/finish'])
})
