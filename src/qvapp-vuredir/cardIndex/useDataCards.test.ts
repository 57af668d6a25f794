import { expect, it, onTestFinished } from 'vitest'
import { type Answers, useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { tabLists } from '@/qvapp-quantum/utils/period'
import { useDataCards } from './useDataCards'

function openBoard(answers: Answers) {
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  return { backend, board: mountSetup(useDataCards).result }
}

it('keeps new card settings when the board is loaded again before they are saved', async () => {
  let configData = '{"condition":"first"}'
  let arrive = () => {}
  const { backend, board } = openBoard({
    'GET /vuredir/card/info/list': () => ({
      data: [{ id: '1', type: 'base', name: '基础数据', rank: 1, hasHide: 1, configData }],
    }),
    'POST /vuredir/card/info/detail/edit': ({ data }) =>
      new Promise(done => {
        arrive = () => {
          configData = data.configData
          done({})
        }
      }),
  })
  await board.cardTemplate()
  void board.cardClick(0, { configData: '{"condition":"second"}' })
  const reload = board.cardTemplate()
  await expect.poll(() => backend.paths().filter(path => path.endsWith('/init/config'))).toHaveLength(2)
  arrive()
  await reload
  expect(board.cardList.value).toMatchObject([{ configData: '{"condition":"second"}' }])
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

it('never shows figures under the name of another organisation or period', async () => {
  const card = { id: '1', type: 'budget_range', name: '预算', rank: 1, hasHide: 1 }
  const { board } = openBoard({
    'GET /vuredir/card/info/list': { data: [card] },
    'POST /vuredir/budget-range/stat': { data: [{ estateName: '江湾壹号', min: 1, max: 2 }] },
  })
  await board.cardTemplate()
  const figures = () => board.cardList.value[0].resData
  await expect.poll(figures).toHaveLength(1)
  board.changeOrgConfirm({ selectedOrgs: {}, topOrg: [], endOrg: [], topOrgName: '', endOrgName: '' })
  expect(figures()).toBeUndefined()
  await expect.poll(figures).toHaveLength(1)
  const year = { fieldCode: '', allTypeFieldCode: [], type: tabLists[3] }
  board.period.timeChange({ ...year, date: ['2026-01-01', '2026-12-31'] })
  expect(figures()).toBeUndefined()
  await expect.poll(figures).toHaveLength(1)
})
