/*
 * Drives the filter bar as a page would: taps and typing go in, and the form and the number of
 * searches come out. A reactive `state` plays the parent, merging what the bar emits into
 * `moduleValue`, which flows back as a prop. Confirming must change the form and search once,
 * while closing must do neither. The last test moves the clock instead of tapping.
 */
import { h, nextTick, reactive } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { noteDay } from '@/utils/today'
import { assignRangeAndCheck } from '../../aiCard/home/listForm'
import SearchFilter from './SearchFilter.vue'

it('searches with the team that is ticked among all filters, and forgets it when they are closed', async () => {
  const userInfoList = ['1', '2'].map(userId => ({ userId, userName: `销售${userId}` }))
  const onSelectSearch = vi.fn()
  const state = reactive({
    moduleValue: { majorUserIds: [] as string[] },
    selectArr: ['majorUserIds'],
    teamTreeData: [{ teamId: '7', teamName: '一组', userInfoList }],
    'onUpdate:moduleValue': (form: object) => void Object.assign(state.moduleValue, form),
    onSelectSearch,
  })
  const { tap } = mount({ render: () => h(SearchFilter, state) })
  const tickTeam = async () => {
    await tap('全部筛选')
    await tap('全部')
    await tap('一组')
  }
  await tickTeam()
  await tap('关闭')
  // Closing throws the tick away: the form is still empty and no search has run.
  expect([state.moduleValue.majorUserIds, onSelectSearch.mock.calls.length]).toEqual([[], 0])
  await tickTeam()
  await tap('确定')
  // One tick on the team hands over the ids of both members in a single search.
  expect([state.moduleValue.majorUserIds, onSelectSearch.mock.calls.length]).toEqual([['1', '2'], 1])
})

it('takes over a valid range only, and a tick only once it is confirmed', async () => {
  const showToast = vi.fn()
  onTestFinished(standIn('dialogs', { showToast }))
  const onSelectSearch = vi.fn()
  const state = reactive({
    moduleValue: { visitTimer: [], portraitTypeIds: '' },
    selectArr: ['visitTimer', 'portraitTypeIds'],
    portraitData: [{ typeId: '7', typeName: '户型' }],
    // The form's own check supplies the message that refuses a range; an empty message lets it
    // pass.
    check: (form: object) => assignRangeAndCheck(form).message,
    'onUpdate:moduleValue': (form: object) => void Object.assign(state.moduleValue, form),
    onSelectSearch,
  })
  const { root, tap } = mount({ render: () => h(SearchFilter, state) })
  // The class shows whether a filter is set, so it must stay off until a range has been confirmed.
  const isMarkedAsSet = () => root.querySelector('[aria-label="全部筛选"]')!.classList.contains('set')
  expect(isMarkedAsSet()).toBe(false)
  await tap('接待时长')
  const [lowest, highest] = root.querySelectorAll('input')
  await typeInto(lowest, '30')
  await typeInto(highest, '20')
  await tap('确定')
  // The range 30 to 20 is reversed: it brings a toast, and neither the form nor the search count
  // changes.
  expect(showToast.mock.calls).toEqual([['请填写正确的接待时长区间']])
  expect([state.moduleValue.visitTimer, onSelectSearch.mock.calls.length]).toEqual([[], 0])
  await typeInto(highest, '')
  // An emptied field must stay empty while editing and not jump to a number.
  expect(highest.value).toBe('')
  await tap('确定')
  expect(onSelectSearch).toHaveBeenCalledOnce()
  expect(isMarkedAsSet()).toBe(true)
  // The open upper end is filled with 1000, so a lone 30 becomes 30 to 1000.
  expect(assignRangeAndCheck(state.moduleValue).form).toMatchObject({
    visitTimer: [30, 1000],
    visitTimerMin: 30,
    visitTimerMax: 1000,
  })
  await tap('接待时长')
  await typeInto(root.querySelector('input'), '2000')
  await typeInto(root.querySelectorAll('input')[1], '20')
  await tap('关闭')
  // The reversed range brings a second toast, while the search count stays at 1.
  expect([showToast.mock.calls.length, onSelectSearch.mock.calls.length]).toEqual([2, 1])
  await tap('全部标签组')
  await tap('户型')
  await tap('关闭')
  // The tick on the tag group was never confirmed, so the form still holds the empty text.
  expect([state.moduleValue.portraitTypeIds, onSelectSearch.mock.calls.length]).toEqual(['', 1])
})

// A preset moves along with the day: one week is seven days including today, so 24 to 30 December
// becomes 25 to 31. A period that matches no preset must stay as it is, without a search.
it.each([
  ['今日', ['2026-12-30 00:00:00', '2026-12-30 23:59:59'], ['2026-12-31 00:00:00', '2026-12-31 23:59:59']],
  ['近1周', ['2026-12-24 00:00:00', '2026-12-30 23:59:59'], ['2026-12-25 00:00:00', '2026-12-31 23:59:59']],
  ['a period of its own', ['2026-12-05 00:00:00', '2026-12-30 23:59:59'], undefined],
])('searches anew for %s when the next day has begun', async (_, [startTime, endTime], next) => {
  const turnTo = (day: string) => {
    // Fakes `Date` alone, so that Vue's updates and other timers go on as usual.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(day) })
    noteDay()
  }
  // Comes before mounting, so that the given period matches its preset on that day.
  turnTo('2026-12-30T22:00:00')
  onTestFinished(() => {
    vi.useRealTimers()
    // Runs after the real clock is back, so that the noted day is the real one for later tests.
    noteDay()
  })
  const onSelectSearch = vi.fn()
  const state = reactive({
    moduleValue: { startTime, endTime },
    selectArr: ['dateAll'],
    'onUpdate:moduleValue': (form: object) => void Object.assign(state.moduleValue, form),
    onSelectSearch,
  })
  mount({ render: () => h(SearchFilter, state) })
  turnTo('2026-12-31T08:00:00')
  // Gives the bar's watchers time to react to the new day.
  await nextTick()
  expect([Object.values(state.moduleValue), onSelectSearch.mock.calls.length]).toEqual(
    next ? [next, 1] : [[startTime, endTime], 0],
  )
})
