import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import { usePagedList } from '@/composables/usePagedList'
import { useBackend } from '@/qv-base/testing/backend'
import { alertText, shortPhone } from './alertText'
import { getLiveAlertPage } from './api'
import { useSetting } from './useSetting'
import { durationCards, minutesOf, secondsOf, strategyCards } from './warningRules'

it.each([
  [180, 3, 180],
  [90, 1.5, 90],
  [100, 1.667, 100],
  [0, 3, 180],
  [undefined, 3, 180],
])('%s seconds are %s minutes, and %s seconds on the way back', (seconds, minutes, back) => {
  expect([minutesOf(seconds), secondsOf(minutesOf(seconds))]).toEqual([minutes, back])
  expect(durationCards(minutes).filter(({ active }) => active)).toHaveLength(1)
})

it('compares strategies as texts, and has none without a list', () => {
  const effectiveStrategies = [{ strategyTemplateId: 7, strategyTemplateName: '首访客户' }, {}]
  expect(strategyCards({ checkedStrategyTemplateId: '7', effectiveStrategies })).toEqual([
    { value: '7', title: '首访客户', active: true },
    { value: '', title: '', active: false },
  ])
  expect(strategyCards({ effectiveStrategies: {} as never })).toEqual([])
})

it('writes what a row says', () => {
  expect([20, '30', 40, 10].map(alertText)).toEqual(['逼单', '丢单风险', '风险', ''])
  expect(['159******17', '159***17'].map(phone => shortPhone(phone))).toEqual(['159****17', '159***17'])
})

it('lets nobody choose before the setting has been read, and reads it again after a change', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const load = vi.fn().mockRejectedValueOnce({ code: '500' }).mockResolvedValue({ rule: '45' })
  const save = vi.fn()
  let setting!: ReturnType<typeof useSetting>
  createApp({
    setup() {
      setting = useSetting({ load, save })
      return () => null
    },
  }).mount(document.createElement('div'))
  const other = { title: '复访客户', active: false }

  await setting.read()
  setting.choose(other)
  await setting.confirm()
  expect([setting.hasFailed.value, setting.question.visible, save.mock.calls]).toEqual([true, false, []])

  await setting.read()
  setting.choose({ ...other, active: true })
  expect(setting.question.visible).toBe(false)
  setting.choose(other)
  expect(setting.question).toEqual({ visible: true, desc: '复访客户' })
  await setting.confirm()
  expect([save.mock.calls, load.mock.calls.length]).toEqual([[[other, { rule: '45' }]], 3])
})

it('shows a reception once though a new one has pushed it on to the next page, and none without its visit', async () => {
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
