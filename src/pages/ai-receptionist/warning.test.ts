/*
 * Tests the rules, texts, shared setting and paged alerts of the AI receptionist. The pure
 * functions are checked with plain values, the setting with scripted `load` and `ask` mocks inside
 * a bare component, and the alert list against a stubbed backend.
 */
import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import { usePagedList } from '@/composables/usePagedList'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { alertText, shortPhone } from './alertText'
import { getLiveAlertPage } from './api'
import { useSetting } from './useSetting'
import { durationCards, minutesOf, secondsOf, strategyCards } from './warningRules'

// 100 seconds become 1.667 minutes, and 1.667 * 60 = 100.02 rounds back to 100. Zero and a missing
// value fall back to three minutes.
it.each([
  [180, 3, 180],
  [90, 1.5, 90],
  [100, 1.667, 100],
  [0, 3, 180],
  [undefined, 3, 180],
])('%s seconds are %s minutes, and %s seconds on the way back', (seconds, minutes, back) => {
  expect([minutesOf(seconds), secondsOf(minutesOf(seconds))]).toEqual([minutes, back])
  // Exactly one card is active, even for lengths such as 1.5 that are not among those on offer.
  expect(durationCards(minutes).filter(({ active }) => active)).toHaveLength(1)
})

it('compares strategies as texts, and has none without a list', () => {
  // The number 7 must match the text '7', and the empty entry must not become active.
  const effectiveStrategies = [{ strategyTemplateId: 7, strategyTemplateName: '首访客户' }, {}]
  expect(strategyCards({ checkedStrategyTemplateId: '7', effectiveStrategies })).toEqual([
    { value: '7', title: '首访客户', active: true },
    { value: '', title: '', active: false },
  ])
  expect(strategyCards({ effectiveStrategies: {} as never })).toEqual([])
})

it('writes what a row says', () => {
  // 10 has no text of its own and gives an empty one.
  expect([20, '30', 40, 10].map(alertText)).toEqual(['逼单', '丢单风险', '风险', ''])
  // Six asterisks shrink to four, while three are left alone.
  expect(['159******17', '159***17'].map(phone => shortPhone(phone))).toEqual(['159****17', '159***17'])
})

it('lets nobody choose before the setting has been read, and keeps a saved choice that is not sent back', async () => {
  // The calls to `load` are scripted in order: the first fails, the retry succeeds, and the
  // refresh after saving fails again.
  const load = vi.fn().mockRejectedValueOnce({ code: '500' }).mockResolvedValueOnce({ rule: '45' })
  load.mockRejectedValueOnce({ code: '500' })
  const save = vi.fn()
  // The first question is declined, so nothing may be saved; later ones are accepted.
  const ask = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true)
  const restore = standIn('dialogs', { ask })
  const chosen = ({ title }: { title: string }) => ({ title })
  let setting!: ReturnType<typeof useSetting>
  // The composable runs in the `setup` of a real component, so that it has an instance to belong
  // to.
  createApp({
    setup() {
      setting = useSetting({ load, save, chosen, switchTitle: '切换', switchText: '预警范围' })
      return () => null
    },
  }).mount(document.createElement('div'))
  const other = { title: '复访客户', active: false }

  await setting.state.load()
  await setting.choose(other)
  // No question was asked, because there is no known state to change yet.
  expect([setting.state.status, ask.mock.calls]).toEqual(['failed', []])

  await setting.state.retry()
  await setting.choose({ ...other, active: true })
  expect(ask).not.toHaveBeenCalled()
  await setting.choose(other)
  expect([ask.mock.calls, save.mock.calls]).toEqual([
    [[{ title: '切换', content: '预警范围\n切换为【复访客户】' }]],
    [],
  ])
  await setting.choose(other)
  restore()
  // `save` gets the state from before the choice, and the third load is the failed refresh.
  expect([save.mock.calls, load.mock.calls.length]).toEqual([[[other, { rule: '45' }]], 3])
  expect(setting.state.data?.known).toEqual({ rule: '45', title: '复访客户' })

  // An answer without data must leave the known setting as it was.
  load.mockResolvedValueOnce(null)
  await setting.state.refresh()
  expect(setting.state.data?.known).toEqual({ rule: '45', title: '复访客户' })
})

it('shows a reception once though a new one has pushed it on to the next page, and none without its visit', async () => {
  // Visit 8 comes on both pages, as if a new alert had moved it on, and the second page has one
  // alert with an empty visit id.
  const pages = [
    ['9', '8'],
    ['8', '', '7'],
  ].map(ids => ids.map(id => ({ customer: {}, visit: { id } })))
  const backend = useBackend({
    'GET /vorane-audio/app/real/time/alerts-now-page': ({ data }) => ({
      data: { content: pages[data.page - 1], totalPages: 2 },
    }),
  })
  const record = usePagedList(getLiveAlertPage, { size: 2 })
  await record.reset()
  await record.loadMore()
  backend.end()
  expect(record.list.map(({ visit }) => visit.id)).toEqual(['9', '8', '7'])
})
