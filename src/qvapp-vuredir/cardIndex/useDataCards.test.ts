import { expect, it, onTestFinished } from 'vitest'
import { type Answers, useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { tabLists } from '@/qvapp-quantum/utils/period'
import { setOrgSelection, type OrgSelection } from '@/services/vureDirStorage'
import SortCard from './sortCard.page.vue'
import { useDataCards } from './useDataCards'

const river = { id: '1101', name: '江湾' }
const org = { selectedOrgs: {}, topOrg: [river], endOrg: [river], topOrgName: '江湾', endOrgName: '江湾' }

function openBoard(answers: Answers, stored: Partial<OrgSelection> = org) {
  setOrgSelection(stored)
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  return { backend, board: mountSetup(useDataCards).result }
}

it('keeps new card settings, loads without waiting for them, and saves them in turn before the editor loads', async () => {
  let configData = '{"condition":"old"}'
  const arrivals: (() => void)[] = []
  const { backend, board } = openBoard({
    'GET /vuredir/card/info/list': () => ({
      data: [{ id: '1', type: 'base', name: '基础数据', rank: 1, hasHide: 1, configData }],
    }),
    'POST /vuredir/card/info/detail/edit': ({ data }) =>
      new Promise(done => {
        arrivals.push(() => {
          configData = data.configData
          done({})
        })
      }),
  })
  await board.cardTemplate()
  void board.cardClick(0, { configData: '{"condition":"first"}' })
  void board.cardClick(0, { configData: '{"condition":"second"}' })
  await board.cardTemplate()
  expect(board.cardList.value).toMatchObject([{ configData: '{"condition":"second"}' }])
  await expect.poll(() => board.cardList.value[0].resData).toBeDefined()

  const lists = () => backend.paths().filter(path => path.endsWith('/info/list'))
  const before = lists().length
  mount(SortCard)
  for (const at of [0, 1]) {
    await expect.poll(() => arrivals).toHaveLength(at + 1)
    expect(lists()).toHaveLength(before)
    arrivals[at]()
  }
  await expect.poll(lists).toHaveLength(before + 1)
  expect(configData).toBe('{"condition":"second"}')
})

it('keeps the last card when two are removed at once and the list fails to load again', async () => {
  const cards = ['1', '2'].map(id => ({ id, type: 'base', name: id, rank: 1, hasHide: 1 }))
  const { backend, board } = openBoard({ 'GET /vuredir/card/info/list': { data: cards } })
  await board.cardTemplate()
  backend.answers['GET /vuredir/card/info/list'] = { code: '500', msg: '繁忙' }
  const removal = board.clickPopItem('remove', 0)
  await board.clickPopItem('remove', 1)
  await removal
  await board.clickPopItem('remove', 1)
  expect(backend.toasts.filter(text => text === '至少保留一个卡片')).toHaveLength(2)
  const removed = backend.requests.filter(({ path }) => path.endsWith('/detail/edit'))
  expect(removed.map(({ data }) => data.id)).toEqual(['1'])
})

it('keeps a card whose removal fails', async () => {
  const cards = ['1', '2'].map(id => ({ id, type: 'base', name: id, rank: 1, hasHide: 1 }))
  const { backend, board } = openBoard({ 'GET /vuredir/card/info/list': { data: cards } })
  await board.cardTemplate()
  const failure = { code: '500', msg: '繁忙' }
  Object.assign(backend.answers, {
    'GET /vuredir/card/info/list': failure,
    'POST /vuredir/card/info/detail/edit': failure,
  })
  await board.clickPopItem('remove', 0)
  expect(board.cardList.value.map(({ hasHide }) => hasHide)).toEqual([1, 1])
})

it('never shows figures under the name of another organisation or period', async () => {
  const card = { id: '1', type: 'budget_range', name: '预算', rank: 1, hasHide: 1 }
  const { board } = openBoard({
    'GET /vuredir/card/info/list': { data: [card] },
    'POST /vuredir/budget-range/stat': { data: [{ estateName: '江湾壹号', min: 1, max: 2 }] },
  })
  await board.cardTemplate()
  const figures = () => board.cardList.value[0].resData
  await expect.poll(figures).toHaveLength(1)
  board.changeOrgConfirm({ ...org })
  expect(figures()).toBeUndefined()
  await expect.poll(figures).toHaveLength(1)
  const year = { fieldCode: '', allTypeFieldCode: [], type: tabLists[3] }
  board.period.timeChange({ ...year, date: ['2026-01-01', '2026-12-31'] })
  expect(figures()).toBeUndefined()
  await expect.poll(figures).toHaveLength(1)
})

it('asks for no figures without a project, which servers would read as all projects', async () => {
  const card = { id: '1', type: 'budget_range', name: '预算', rank: 1, hasHide: 1 }
  const { backend, board } = openBoard({ 'GET /vuredir/card/info/list': { data: [card] } }, {})
  await board.cardTemplate()
  expect(board.list.error).toBe('暂无可查看的项目')
  expect(backend.paths().filter(path => path.endsWith('/stat'))).toEqual([])
})
