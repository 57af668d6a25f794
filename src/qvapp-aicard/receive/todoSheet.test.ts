/*
 * Plays a user's way through the to-do sheet against a fake backend: taps on button texts, then
 * checks of the text on show, the toasts and the requests sent. Some cases mount the whole sheet,
 * others a single step of it or just the state from useTodoSheet. Answers are keyed by method and
 * path, and a case may swap one midway to play a server whose state has moved on. Requests run
 * asynchronously, so the cases wait for their effects with vi.waitFor before they go on.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import type { Component } from 'vue'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { bindGroupAudio } from './api'
import ReceptionTodoSheet from './components/ReceptionTodoSheet.vue'
import RecordingConfirmList from './components/RecordingConfirmList.vue'
import SimilarGroupCustomer from './components/SimilarGroupCustomer.vue'
import { useTodoSheet } from './useTodoSheet'

// Vitest hoists vi.mock above the imports, so the factory has to fetch h from Vue by itself.
vi.mock('@/components/popup/Sheet.vue', async () => {
  const { h } = await import('vue')
  return {
    default: ({ visible }: { visible: boolean }, { slots }: any) => visible && h('div', slots.default()),
  }
})

/** Confirms a window from 09:30 to 12:00 at once. */
vi.mock('./components/EndPupup.vue', () => ({
  default: {
    props: ['send'],
    // Returns the promise of send, so whoever calls open can wait for the correction without a
    // time picker being shown.
    setup({ send }: any, { expose }: any) {
      const times = { startTime: '2025-03-01 09:30:00', endTime: '2025-03-01 12:00:59' }
      expose({ open: ({ id }: { id: string }) => send({ id, ...times }) })
      return () => null
    },
  },
}))

const allTodos = 'GET /vorane-audio/app/virtually/visit/virtually-today-todo:all'
const bind = 'POST /ai-voice/app/virtually/visit/group-bind-audios'
/**
 * The name doubles as the id, so a case can look for the same word in the page text and in a
 * request. The order id gets a prefix to keep the two kinds of id apart.
 */
const visitor = (name: string, clock: string) => ({
  id: name,
  visitInfo: { id: `order-${name}` },
  customerInfo: { name },
  startVisitTime: `2025-03-01 ${clock}:00`,
  preCutStartTime: `2025-03-01 ${clock}:00`,
})
/**
 * The reception starts an hour before the earliest visitor used here, so nobody falls within five
 * minutes of its start. It has no mateVisitId, so slicesOf adds no slice for the reception itself.
 * Two calls with the same id stand for two records of one recording.
 */
const reception = (id: string, ...visitList: object[]) => ({
  relevanceVisit: { id, startVisitTime: '2025-03-01 09:00:00', endVisitTime: '2025-03-01 18:00:00' },
  visitList,
})

/**
 * The backend is set up before the mount, so that requests sent while mounting already find their
 * answers.
 */
function open(component: Component, props: Record<string, unknown>, answers: Answers) {
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  return { backend, ...mount(component, props) }
}

it('keeps the question for the second party when a part of the first one is bound', async () => {
  const todoInfoList = [
    reception('morning', visitor('甲', '10:00'), visitor('乙', '10:01')),
    reception('noon', visitor('丙', '13:00'), visitor('丁', '13:01')),
  ]
  const { root, tap } = open(
    ReceptionTodoSheet,
    { visible: true },
    { [allTodos]: { data: { todoInfoList } } },
  )
  // Compares the full list of names on show, so a visitor who should be gone fails the check as
  // much as one who is missing.
  const shows = (...names: string[]) =>
    vi.waitFor(() =>
      expect(['甲', '乙', '丙', '丁'].filter(name => root.textContent!.includes(name))).toEqual(names),
    )

  await tap('是我本人接待')
  await shows('甲', '乙')
  // Visitors start out ticked, so this tap takes 乙 out of the party. Only 甲 is bound with the next
  // tap, and 乙 must turn up again in the slicing step at the end.
  await tap('乙')
  await tap('同组客户')
  await shows('丙', '丁')
  expect(root.textContent).toContain('疑似同组客户')
  await tap('全部非同组客户')
  await vi.waitFor(() => expect(root.textContent).toContain('确认录音时段'))
  await shows('乙')
})

it.each<[string, Component, string, string]>([
  ['party', SimilarGroupCustomer, 'similarCustomers', '同组客户'],
  ['recording', RecordingConfirmList, 'recordingItems', '确认绑定'],
])(
  'stays with the %s that the user has moved to while the one before is bound',
  async (_, Step, prop, text) => {
    // Replaced by the resolver of the bind request once that is sent; until then a call does
    // nothing.
    let bound = (_: object) => {}
    // Each item carries its visitor in both lists, so the same three items suit the party step and
    // the recording step.
    const items = ['甲', '乙', '丙'].map(name => {
      const visitors = [visitor(name, '10:00')]
      return { ...reception(name, ...visitors), sameGroupVisitList: visitors }
    })
    const { backend, root, tap } = open(
      Step,
      { [prop]: items, bind: bindGroupAudio },
      { [bind]: () => new Promise(resolve => (bound = resolve)) },
    )
    await tap(text)
    // The request must be under way before the user moves on, or there would be no resolver to
    // call below.
    await vi.waitFor(() => expect(backend.paths()).toEqual([bind]))
    await tap('下一个')
    // The answer for 甲 arrives while 乙 is on show. The list shrinks from three to two and 乙 moves
    // from index 1 to 0, so a step that kept index 1 would jump to 丙.
    bound({})
    await vi.waitFor(() => expect(root.textContent).toContain('待处理：2'))
    expect(['甲', '乙', '丙'].filter(name => root.textContent!.includes(name))).toEqual(['乙'])
  },
)

it('binds only the visitors who are ticked, also after a look at the next party', async () => {
  const similarCustomers = [
    reception('morning', visitor('甲', '10:00'), visitor('乙', '10:01')),
    reception('noon', visitor('丙', '13:00'), visitor('丁', '13:01')),
  ]
  const { backend, tap } = open(SimilarGroupCustomer, { similarCustomers, bind: bindGroupAudio }, {})
  await tap('乙')
  await tap('下一个')
  // Going to the next party and back must not tick 乙 again.
  await tap('上一个')
  await tap('同组客户')
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  // toMatchObject also compares the length of an array, so a second visitor in the request would
  // fail here.
  expect(backend.requests[0].data.bindAudioReq).toMatchObject([{ virtuallyVisitId: '甲' }])
})

it('stays at the step of a sheet that was opened again while a visitor is still handed over', async () => {
  let done = (_: object) => {}
  const backend = useBackend({
    [allTodos]: {
      data: { todoInfoList: [reception('morning', visitor('甲', '10:00'))] },
    },
    'GET /ai-voice/app/virtually/visit/colleague-reception': () => new Promise(resolve => (done = resolve)),
  })
  onTestFinished(() => backend.end())
  const todo = useTodoSheet(() => '', vi.fn())
  await todo.init()
  todo.colleagueReceive([visitor('甲', '10:00')])
  // Not awaited yet, because the answer is held back until the sheet has been closed and opened
  // again.
  const handedOver = todo.confirmChange('9')
  await vi.waitFor(() => expect(backend.paths().join()).toContain('colleague-reception'))
  todo.stop()
  await todo.init()
  todo.colleagueReceive([visitor('乙', '11:00')])
  // This answer belongs to the earlier opening. It must not move the new one, which already asks
  // about 乙, away from its step.
  done({})
  await handedOver
  expect(todo.contentType.value).toBe('changeReceiveConfirm')
})

it('offers every colleague at work, with or without a team, and names the teams of namesakes', async () => {
  // 易安 has neither a team nor an onTheJob value and is still offered; only an explicit false, as
  // for 陆子野, leaves someone out.
  const staff = [
    { userId: '1', userName: '易安' },
    { userId: '2', userName: '方小满', onTheJob: true },
    { userId: '3', userName: '方小满', onTheJob: true },
    { userId: '4', userName: '陆子野', onTheJob: false },
  ]
  const teams = [
    { teamName: '销售一组', userInfoList: [staff[1]] },
    { teamName: '销售二组', userInfoList: [staff[2]] },
  ]
  const { root, tap } = open(
    ReceptionTodoSheet,
    { visible: true },
    {
      [allTodos]: { data: { todoInfoList: [reception('morning', visitor('甲', '10:00'))] } },
      'GET /ai-voice/organization/user/sales-list': { data: staff },
      'GET /ai-voice/organization/user/team/list': { data: teams },
    },
  )
  await tap('同事帮我代接')
  // Splits each row at white space, which gives the name and, where one is shown, the team.
  const rows = () => [...root.querySelectorAll('[role=radio]')].map(row => row.textContent!.match(/\S+/g))
  await vi.waitFor(() => expect(rows()).toEqual([['易安'], ['方小满', '销售一组'], ['方小满', '销售二组']]))
})

/** Only receptions of the last day can be corrected. */
function onTheSameDay() {
  // Only Date is replaced. Real timers keep running, so waiting for answers still works.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2025-03-01T19:00:00') })
  onTestFinished(() => void vi.useRealTimers())
}

it('cuts a recording inside the window to which its reception was corrected', async () => {
  onTheSameDay()
  // Two parties of one recording, each with a record of its own.
  const todoInfoList = [
    reception('morning', visitor('甲', '10:00'), visitor('乙', '10:01')),
    reception('morning', visitor('丙', '11:00'), visitor('丁', '11:01')),
  ]
  const { backend, root, tap } = open(
    ReceptionTodoSheet,
    { visible: true },
    { [allTodos]: { data: { todoInfoList } } },
  )
  // One entry per bind request, each a list of start and end pairs in the order sent.
  const bound = () =>
    backend.requests
      .filter(({ method, path }) => `${method} ${path}` === bind)
      .map(({ data }) => data.bindAudioReq.map((one: any) => [one.startVisitTime, one.endVisitTime]))
  const window = ['2025-03-01 09:30:00', '2025-03-01 12:00:59']

  await tap('是我本人接待')
  await tap('下一个')
  // The correction is made on the second record, yet it must reach the first as well, because both
  // belong to the recording 'morning'.
  await tap('校正')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['更新接待时间成功']))
  await tap('同组客户')
  await vi.waitFor(() => expect(bound()).toEqual([[window, window]]))
  await tap('全部非同组客户')
  await vi.waitFor(() => expect(root.textContent).toContain('确认录音时段'))
  await tap('确认绑定')
  await vi.waitFor(() => expect(bound()).toHaveLength(2))
  // The last slice runs to the end of the reception, which is now 12:00:59 instead of 18:00:00.
  expect(bound()[1].at(-1)[1]).toBe(window[1])
})

it.each([
  ['确认绑定', 'arrived', 1],
  ['确认绑定', 'never arrived', 2],
  ['同组客户', 'arrived', 1],
])('cuts a recording once when "%s" got no answer and %s', async (text, outcome, times) => {
  const party = [visitor('甲', '10:00'), visitor('乙', '10:01')]
  // With 乙 alone there is no party to suspect, so the sheet goes straight to slicing; with both
  // visitors it asks about the party first.
  const morning = reception('morning', ...(text === '同组客户' ? party : party.slice(1)))
  const { backend, root, tap } = open(
    ReceptionTodoSheet,
    { visible: true },
    { [allTodos]: { data: { todoInfoList: [morning, reception('noon', visitor('丙', '13:00'))] } } },
  )
  // In the 'arrived' rows the server has done its work and lists only 'noon' from then on,
  // although the app sees an error either way.
  backend.answers[bind] = () => {
    if (outcome === 'arrived')
      backend.answers[allTodos] = { data: { todoInfoList: [reception('noon', visitor('丙', '13:00'))] } }
    return new Error('lost')
  }
  await tap('是我本人接待')
  await tap(text)
  await vi.waitFor(() => expect(root.textContent).toContain('是我本人接待'))
  // 乙 is on show again only if the list, read anew, still holds 'morning'.
  expect(root.textContent!.includes('乙')).toBe(times > 1)
  delete backend.answers[bind]
  await tap('是我本人接待')
  await tap('确认绑定')
  // Both outcomes lead to two bind requests. After 'arrived' the second one is for 'noon'; after
  // 'never arrived' it repeats 'morning', hence one cut or two.
  await vi.waitFor(() => expect(backend.paths().filter(path => path === bind)).toHaveLength(2))
  const cuts = backend.requests.filter(({ data }) => data?.virtuallyVisitId === 'morning')
  expect(cuts).toHaveLength(times)
})

it('asks again who received the visitors that are left when the answer for one was lost', async () => {
  const handOver = 'GET /ai-voice/app/virtually/visit/colleague-reception'
  const [first, second] = [visitor('甲', '10:00'), visitor('乙', '11:00')]
  const backend = useBackend({
    [allTodos]: { data: { todoInfoList: [reception('morning', first, second)] } },
    [handOver]: new Error('lost'),
  })
  onTestFinished(backend.end)
  const todo = useTodoSheet(() => '', vi.fn())
  await todo.init()
  todo.colleagueReceive([first, second])
  // Swapped after init, so the first read lists both visitors and the read after the failure only
  // 乙.
  backend.answers[allTodos] = { data: { todoInfoList: [reception('morning', second)] } }
  await todo.confirmChange('9')
  await vi.waitFor(() => expect(todo.contentType.value).toBe('customerReceive'))
  expect(todo.visitList.value).toMatchObject([{ id: '乙' }])
})

it('goes on when visitors came outside the window to which their reception was corrected', async () => {
  onTheSameDay()
  // 甲 and 乙 form a party, while 丙 comes alone about four hours later. The corrected window ends at
  // 12:00:59, so 丙 no longer falls inside it.
  const todoInfoList = [
    reception('morning', visitor('甲', '10:00'), visitor('乙', '10:01'), visitor('丙', '14:00')),
  ]
  const { backend, root, tap } = open(
    ReceptionTodoSheet,
    { visible: true },
    { [allTodos]: { data: { todoInfoList } } },
  )
  await tap('是我本人接待')
  await tap('校正')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['更新接待时间成功']))
  await tap('同组客户')
  await vi.waitFor(() => expect(backend.toasts).toContain('操作成功'))
  // With nobody left to slice, the sheet must not stop at an empty slicing step.
  expect(root.textContent).not.toContain('确认录音时段')
})
