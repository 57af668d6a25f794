import { createApp, h, nextTick, ref } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { pageKey } from '@/platform/pages/hooks'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { setCardDetailConfig } from '../utils/detail'
import DrillView from './components/DrillView.vue'
import type { DrillSpec } from './drillSpec'
import { dealCount } from './frames/dealCount'
import { displayData } from './frames/displayData'
import { followCount } from './frames/followCount'
import { qualityData } from './frames/qualityData'
import { useData } from './frames/useData'
import { useDrillFrame, type DrillFrame } from './useDrillFrame'

let backend: ReturnType<typeof useBackend>
let close: () => void
afterEach(() => {
  close()
  backend.end()
})

let text = () => ''
async function open(spec: DrillSpec, config: object, answers: Answers, query = {}) {
  backend = useBackend(
    Object.fromEntries(Object.entries(answers).map(([path, one]) => [`POST /quantum${path}`, one])),
  )
  setCardDetailConfig(config)
  let frame!: DrillFrame
  const app = createApp({ setup: () => ((frame = useDrillFrame(spec)), () => h(DrillView, { frame })) })
  app.provide(pageKey, { entry: { query }, loaded: true, shown: ref(true), hooks: {} } as any)
  const root = document.createElement('div')
  app.mount(root)
  text = () => root.textContent!
  close = () => app.unmount()
  await vi.waitUntil(() => !frame.dataLoading, 10_000)
  return frame
}
const selected = (frame: DrillFrame) =>
  frame.cards.filter(card => frame.isSelected(card)).map(card => card.title)
const column = (count: number) => ({ startTime: '2024-01-01', endTime: '2024-01-01', count })
const deals = {
  data: { deal: { count: 3 }, deals: [1, 2, 3].map(deal => ({ deal, dealText: `kind ${deal}` })) },
}

it.each([
  ['暂无数据', displayData, { indicators: ['audio'] }],
  ['暂无数据', qualityData, { indicators: ['service_score'] }],
  ['未选择指标', useData, { saleIndicators: [] }],
])('says "%s" without cards', async (expected, spec, config) => {
  await open(spec, config, {})
  await nextTick()
  expect(text()).toContain(expected)
})

it('drops the late responses of an earlier kind', async () => {
  let release!: () => void
  const held = new Promise<void>(resolve => (release = resolve))
  const frame = await open(
    dealCount,
    { dealStatus: ['1', '2'] },
    {
      '/data/deal/stat': deals,
      '/data/deal/periods': async ({ data: { dealStatus: [kind] = [0] } }) => {
        if (kind === 1) await held
        return { data: { content: [column(kind)] } }
      },
      '/data/deal/users': ({ data }) => ({ data: { consultants: [{ count: data.dealStatus?.[0] }] } }),
    },
  )
  expect(frame.cards).toHaveLength(3)
  const slow = frame.selectCondition(frame.cards[1])
  await vi.waitUntil(() => backend.requests.at(-1)!.path.endsWith('periods'), 10_000)
  await frame.selectCondition(frame.cards[2])
  release()
  await slow
  expect([selected(frame), frame.columns[0].count, frame.users[0].count]).toEqual([['kind 2'], 2, 2])
})

it('still gets its cards when the teams are retried while a new period loads', async () => {
  const frame = await open(
    dealCount,
    {},
    { '/data/deal/stat': deals, '/data/deal/teams': { code: '500', msg: '统计繁忙' } },
  )
  await Promise.all([frame.init(), frame.updateMore()])
  expect([frame.loading, frame.teamLoading, frame.cards.length]).toEqual([false, false, 1])
})

it('pages the strip once at a time, keeps the highlighted period and stops at an end', async () => {
  const frame = await open(
    dealCount,
    {},
    {
      '/data/deal/periods': ({ data: { offset } }) => ({
        data: { content: [column(offset + 1), column(offset)], offset: offset + 2, hasMore: !offset },
      }),
    },
  )
  await Promise.all([frame.strip.loadMore('left'), frame.strip.loadMore('left')])
  await frame.strip.loadMore('left')
  expect(frame.columns.map(({ count }) => count)).toEqual([3, 2, 1, 0])
  expect(frame.strip.listLightIndex).toBe(3)
})

it("opens the records of a team's staff on show when its consultants did not load", async () => {
  let opened: string[] = []
  const frame = await open(
    { ...dealCount, drill: tap => void (opened = tap.userIds) },
    {},
    {
      '/data/deal/stat': deals,
      '/data/deal/teams': { data: { teams: [{ teamId: '7' }] } },
      '/data/deal/users': ({ data }) => ({ data: { consultants: [{ userId: data.teamId ? '2' : '1' }] } }),
    },
  )
  await frame.selectTeam(frame.teams.data![0])
  frame.drill()
  expect(opened).toEqual(['2'])
})

const [audioRate, pankeRate] = [{ rate: 1 }, { rate: 2 }]
it.each([
  [['panke'], {}, { audioRate, pankeRate }, '盘客表完善率'],
  [['audio', 'panke'], { type: 'panke' }, { audioRate, pankeRate }, '盘客表完善率'],
  [['audio', 'panke'], {}, { pankeRate }, '盘客表完善率'],
  [['audio'], { type: 'panke' }, { audioRate }, '录音覆盖率'],
])('marks the card of the rate on show: %j %j %j', async (indicators, query, data, title) => {
  const frame = await open(displayData, { indicators }, { '/data/job-performance/stat': { data } }, query)
  expect([selected(frame), displayData.strip.title(frame.state)]).toEqual([[title], title])
})

it('finishes loading and says so when the usage totals fail', async () => {
  const frame = await open(
    useData,
    { saleIndicators: ['review_audio'] },
    {
      '/data/usage-data/stat': { code: '500', msg: '统计繁忙' },
    },
  )
  expect([frame.cards, frame.level.error, frame.loading, frame.teamLoading]).toEqual([
    [],
    '统计繁忙',
    false,
    false,
  ])
})

it('switches the quality indicator without a request until the team changes', async () => {
  const team = { teamId: '7', statisticData: 1 }
  const frame = await open(
    qualityData,
    { indicators: ['service_score'] },
    {
      '/work/quality/total/stat': { data: { serviceScore: {}, visitTimer: {} } },
      '/work/quality/team/stat': { data: { serviceScoreList: [team], visitTimer: [team] } },
      '/work/quality/date/stat': { data: { content: [{ serviceScoreRate: 80, visiTimerRate: 25 }] } },
    },
  )
  backend.requests.length = 0
  await frame.selectCondition(frame.cards[1])
  expect([frame.columns[0].count, backend.requests]).toEqual([25, []])
  const [block] = frame.teams.data!
  await frame.selectTeam(block, block.conditions![0])
  await frame.selectTeam(block, block.conditions![1])
  expect(backend.requests.map(({ data }) => data.teamId)).toEqual(['7', '7'])
  expect(selected(frame)).toEqual([])
})

it('combines a follow method with a WeChat status, and recounts the statuses within the method', async () => {
  const frame = await open(
    followCount,
    { dimension: 'customer_num', followTypes: ['sms'], wechatStatusTypes: ['added'] },
    {
      '/data/follow/stat': ({ data }) => ({
        data: { followNumberDTO: { addedWechatCustomer: data.followType ? 2 : 9 } },
      }),
      '/data/follow/teams': { code: '500', msg: '' },
    },
  )
  expect(backend.toasts).toEqual(['网络开小差～'])
  await frame.selectCondition(frame.cards[2])
  await frame.selectCondition(frame.cards[1])
  expect([selected(frame), frame.cards[2].num]).toEqual([['短信', '已添加微信'], 2])
  await frame.selectCondition(frame.cards[2])
  expect(selected(frame)).toEqual(['短信'])
  const reload = frame.selectCondition(frame.cards[1])
  expect(frame.cards[2].num).toBe(2)
  await reload
})
