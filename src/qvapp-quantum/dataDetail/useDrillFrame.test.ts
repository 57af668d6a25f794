import { h, nextTick } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { pageUrl } from '@/platform/pages'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import { setCardDetailConfig } from '../utils/detail'
import { tabLists, type DateRangeChange } from '../utils/period'
import DrillView from './components/DrillView.vue'
import type { DrillSpec } from './drillSpec'
import { replacedUserField } from './drillThrough'
import { dealCount } from './frames/dealCount'
import { displayData } from './frames/displayData'
import { followCount } from './frames/followCount'
import { intentCount } from './frames/intentCount'
import { qualityData } from './frames/qualityData'
import { timeCount } from './frames/timeCount'
import { useData } from './frames/useData'
import { visitCount } from './frames/visitCount'
import { useDrillFrame, type DrillFrame } from './useDrillFrame'

let backend: ReturnType<typeof useBackend>
let text = () => ''
async function open(spec: DrillSpec, config: object, answers: Answers, query = {}) {
  backend = useBackend(
    Object.fromEntries(Object.entries(answers).map(([path, one]) => [`POST /quantum${path}`, one])),
  )
  onTestFinished(backend.end)
  setCardDetailConfig(config)
  let frame!: DrillFrame
  const view = { setup: () => ((frame = useDrillFrame(spec)), () => h(DrillView, { frame })) }
  const { root } = mount(view, {}, pageUrl('', query))
  text = () => root.textContent!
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

it('keeps the chosen kind and its figures the next morning until the new ones arrive', async () => {
  let arrive!: () => void
  const arrival = new Promise<void>(resolve => (arrive = resolve))
  let isMorning = false
  const countOf = async (evenings: number, mornings: number) => {
    if (isMorning) await arrival
    return isMorning ? mornings : evenings
  }
  const paths = ['/data/deal/users', '/data/deal/periods']
  const frame = await open(
    dealCount,
    { dealStatus: ['1', '2'] },
    {
      '/data/deal/stat': deals,
      '/data/deal/periods': async () => ({ data: { content: [column(await countOf(77, 88))] } }),
      '/data/deal/users': async () => ({ data: { consultants: [{ count: await countOf(55, 66) }] } }),
    },
  )
  await frame.selectCondition(frame.cards[2])
  const dayOf = (path: string) => backend.requests.findLast(one => one.path.endsWith(path))!.data.endTime
  const evening = dayOf(paths[0])

  isMorning = true
  beginNextDay()
  await expect.poll(() => paths.map(dayOf).filter(day => day > evening)).toHaveLength(2)
  expect([selected(frame), text()]).toEqual([['kind 2'], expect.stringMatching(/77[^]*55/)])
  arrive()
  await expect.poll(text).toMatch(/88[^]*66/)
  expect(selected(frame)).toEqual(['kind 2'])
})

it('loads the new day’s columns when the network comes back', async () => {
  const path = '/data/deal/periods'
  await open(dealCount, {}, { '/data/deal/stat': deals, [path]: { data: { content: [column(77)] } } })
  backend.answers[`POST /quantum${path}`] = new Error()
  beginNextDay()
  await expect.poll(() => backend.requests.filter(one => one.path.endsWith(path))).toHaveLength(2)
  await new Promise(done => setTimeout(done))
  expect(text()).toContain('77')

  backend.answers[`POST /quantum${path}`] = { data: { content: [column(88)] } }
  events.emit('networkBack')
  await expect.poll(text).toContain('88')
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
  const stripRequest = () => backend.requests.findLast(({ path }) => path.endsWith('periods'))!
  await vi.waitUntil(() => stripRequest().data.dealStatus, 10_000)
  await frame.selectCondition(frame.cards[2])
  release()
  await slow
  expect([selected(frame), frame.columns[0].count, frame.users[0].count]).toEqual([['kind 2'], 2, 2])
})

it('loads what lies below a card together, and shows it only below the teams', async () => {
  const paths = ['teams', 'periods', 'users'].map(name => `/data/deal/${name}`)
  const frame = await open(dealCount, { dealStatus: ['1'] }, { '/data/deal/stat': deals })
  let answerTeams!: (teams: object) => void
  Object.assign(backend.answers, {
    [`POST /quantum${paths[0]}`]: () => new Promise(resolve => (answerTeams = resolve)),
    [`POST /quantum${paths[2]}`]: { data: { consultants: [{ count: 66 }] } },
  })
  backend.requests.length = 0
  const chosen = frame.selectCondition(frame.cards[1])
  await expect.poll(backend.paths).toEqual(paths.map(path => `POST /quantum${path}`))
  await expect.poll(() => frame.staff.status).toBe('ready')
  expect(text()).not.toContain('66')
  answerTeams({ data: { teams: [{ teamId: '7', teamName: '一组' }] } })
  await chosen
  await expect.poll(text).toMatch(/一组[^]*66/)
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

it('opens nothing for a team whose people have all left', async () => {
  const drill = vi.fn()
  const frame = await open(
    { ...dealCount, drill },
    {},
    { '/data/deal/teams': { data: { teams: [{ teamId: '7' }] } } },
  )
  await frame.selectTeam(frame.teams.data![0])
  frame.drill()
  expect([drill.mock.calls, backend.toasts]).toEqual([[], ['该团队下没有销售顾问']])
})

it('narrows only the opened list to a tapped staff member', async () => {
  const taps: unknown[] = []
  const frame = await open(
    { ...visitCount, drill: tap => void taps.push(replacedUserField(tap)) },
    { dimension: 'visit_times' },
    { '/data/visit/users': { data: { ranks: [{ userId: '2' }] } } },
  )
  frame.drill(frame.users[0])
  await frame.selectCondition(frame.cards[0])
  frame.drill()
  expect(taps).toEqual([['user_id'], []])
  expect(backend.requests.filter(({ data }) => data.userId)).toEqual([])
})

const figures = { count: 33, value: 33, visitNum: 33, statisticData: 33, addedWechatCustomer: 33 }
const week: DateRangeChange = {
  fieldCode: '',
  allTypeFieldCode: [],
  type: tabLists[0],
  date: ['2024-05-01', '2024-05-07'],
}
it.each<[string, DrillSpec, object, Answers, (frame: DrillFrame) => unknown]>([
  [
    'kind',
    dealCount,
    { dealStatus: [1] },
    {
      '/data/deal/stat': { data: { deals: [{ deal: 1, dealText: '认筹' }] } },
      '/data/deal/teams': { data: { teams: [figures] } },
      '/data/deal/users': { data: { consultants: [figures] } },
    },
    frame => frame.selectCondition(frame.cards[1]),
  ],
  [
    'follow method',
    followCount,
    { dimension: 'customer_num', followTypes: ['sms'], wechatStatusTypes: ['added'] },
    { '/data/follow/stat': { data: { followNumberDTO: figures } } },
    frame => frame.selectCondition(frame.cards[1]),
  ],
  [
    'order',
    displayData,
    { indicators: ['audio'] },
    { '/data/job-performance/users': { data: { ranks: [figures] } } },
    frame => frame.changeOrder('worst'),
  ],
  [
    'period',
    intentCount,
    { dimension: 'review' },
    { '/data/intent/levels': { data: { intentLevels: [{ intentLevel: 'A', ...figures }] } } },
    frame => frame.timeChange(week),
  ],
  [
    'period',
    timeCount,
    {},
    { '/visit/timer/stat': { data: [{ start: 0, end: 30, ...figures }] } },
    frame => frame.timeChange(week),
  ],
])(
  'shows no figure of the former %s while the new one loads or has failed',
  async (_, spec, config, answers, change) => {
    const frame = await open(spec, config, answers)
    await expect.poll(text).toContain('33')
    let fail!: () => void
    const failure = new Promise<{ code: string }>(resolve => (fail = () => resolve({ code: '500' })))
    for (const path of Object.keys(backend.answers)) backend.answers[path] = () => failure
    const changed = change(frame)
    await nextTick()
    expect(text()).not.toContain('33')
    fail()
    await changed
    await expect.poll(text).toContain('点击重试')
    expect(text()).not.toContain('33')
  },
)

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
