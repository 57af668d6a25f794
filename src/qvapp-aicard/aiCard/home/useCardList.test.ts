/*
 * Runs the list side of the badge home without a component, over a faked backend. The tests hold
 * back or replace single answers to see what is on offer while something is missing. Those on the
 * tab's filter and on the dead line also create further instances, to see what outlives the one
 * before.
 */
import { effectScope } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import { recentDayRange } from '../../components/SearchFilter/options'
import { useCardList } from './useCardList'

const support = 'GET /ai-voice/app/visit/phone-audio/support'
const teams = 'GET /ai-voice/organization/project/team/tree'

/**
 * Each call brings its own backend and instance, both ended with the test, so a second call acts
 * like opening the page anew.
 */
function useHome() {
  const backend = useBackend({
    'GET /ai-voice/permission': { data: ['*'] },
    [teams]: { data: [{ teamId: '1', teamName: '一组' }] },
    [support]: { data: { supportPhoneAudio: true } },
  })
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    backend.end()
  })
  setEstateInfoSync({ id: '1', tenantId: '11' })
  return { backend, home: scope.run(() => useCardList(vi.fn()))! }
}

it('has its entrances while the communication types are still on their way', async () => {
  const { backend, home } = useHome()
  // Replaced by the promise's resolver as soon as the request arrives, so the test decides when
  // the types are answered.
  let answer = (_: object) => {}
  backend.answers['GET /ai-voice/communication/v2'] = () => new Promise(resolve => (answer = resolve))
  await home.init({})
  // `init` does not wait for the entrances, hence the polling. Seven are expected because entries
  // 7 and 10 are missing.
  await vi.waitFor(() => expect([home.tools.value?.length, home.isSettled.value]).toEqual([7, false]))
  answer({ data: [] })
  await vi.waitFor(() => expect(home.isSettled.value).toBe(true))
})

it('offers nothing of the project before while the next one loads', async () => {
  const { backend, home } = useHome()
  await home.init({})
  await vi.waitFor(() => expect([home.tools.value?.length, home.teamTreeData.value.length]).toEqual([7, 1]))

  // These answers never come, so whatever is on show for project 2 could only be left over from
  // project 1.
  backend.answers[support] = backend.answers[teams] = () => new Promise(() => {})
  setEstateInfoSync({ id: '2', tenantId: '11' })
  await home.loadPage()
  expect([home.status.value, home.tools.value, home.teamTreeData.value]).toEqual(['ready', undefined, []])
})

it('goes on with the filter of the tab, in which "今日" is always today, but not in a drill-down', async () => {
  // Only `Date` is faked, so the timers behind `vi.waitFor` keep running. Month 11 is December.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 30, 22) })
  onTestFinished(() => void vi.useRealTimers())
  const evening = useHome().home
  await evening.init({}, true)
  const [startTime, endTime] = recentDayRange()
  evening.form.value = { ...evening.form.value, visitSpecial: '1', startTime, endTime }
  // Searching stores the filter together with the day, 30 December.
  evening.selectSearch()

  // Ten hours later it is the next day, so the stored "today" has to move from the 30th to the
  // 31st.
  vi.setSystemTime(new Date(2026, 11, 31, 8))
  const opened = async (query: Record<string, string>, isTab: boolean) => {
    const { home } = useHome()
    await home.init(query, isTab)
    return home.form.value
  }
  expect(await opened({}, true)).toMatchObject({ visitSpecial: '1', startTime: '2026-12-31 00:00:00' })
  // A drill-down neither reads nor stores the kept filter.
  expect(await opened({}, false)).toMatchObject({ visitSpecial: '', startTime: '' })
  // A query wins over the kept filter even in the tab. This case comes last because opening it
  // stores its own filter.
  expect(await opened({ intentLevelAi: 'A' }, true)).toMatchObject({ visitSpecial: '', intentLevelAi: 'A' })
})

it('offers the phone recorder while a dead line keeps every request waiting', async () => {
  setLoginInfoSync({ userinfo: { id: '1', phone: '138', name: '' }, tenant: { id: '11', name: '' } })
  const { backend, home } = useHome()
  // The check for entry 10 fails in this first load, which leaves seven entrances.
  backend.answers['GET /vorane-audio/app/rhetoric/goldenQuotes/hasAuth'] = { code: '500' }
  await home.init({})
  await vi.waitFor(() => expect(home.tools.value?.length).toBe(7))

  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // From here on every listed request hangs, while the first instance has already stored the
  // rights.
  for (const path of Object.keys(backend.answers)) backend.answers[path] = () => new Promise(() => {})
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const next = scope.run(() => useCardList(vi.fn()))!
  // Not awaited, because the load can only go on once the faked clock has moved.
  void next.init({})
  await vi.advanceTimersByTimeAsync(6000)
  expect(next.tools.value?.map(({ text }) => text)).toContain('手机录音')
})
