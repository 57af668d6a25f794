/*
 * Runs the board's state against a fake backend, mostly through `useDataCards` alone, and with a
 * mounted page where the card editor or a card's own display matters. `openBoard` stores the
 * organisation choice before it sets up the board, which reads that choice at once. Tests about
 * the order of saves hold the answers back and release them one by one, so that other actions can
 * fall in between. Other tests swap the backend's answers after the first load to make later
 * requests fail. The checks look at the cards on show, the requests sent and what the server holds
 * in the end.
 */
import { expect, it, onTestFinished } from 'vitest'
import type { DataCard, OrgNode } from '@/api/vureDir'
import { hidePage, showPage } from '@/platform/pages/stack'
import { type Answers, useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { tabLists } from '@/qvapp-quantum/utils/period'
import {
  getOrgSelection,
  setOrgSelection,
  setWhyNotBuyConfig,
  type OrgSelection,
} from '@/services/vureDirStorage'
import { defaultOrgSelection } from '../utils/defaults'
import { flattenOrgTree, handleOrgData } from '../utils/orgTree'
import CardIndex from './CardIndex.vue'
import SortCard from './sortCard.page.vue'
import { tabLists as groups, useDataCards } from './useDataCards'

const river = { id: '1101', name: '江湾' }
const org = { selectedOrgs: {}, topOrg: [river], endOrg: [river], topOrgName: '江湾', endOrgName: '江湾' }

function openBoard(answers: Answers, stored: Partial<OrgSelection> = org) {
  setOrgSelection(stored)
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  const { result: board, page } = mountSetup(useDataCards)
  return { backend, board, page }
}

/** A server that stores whole cards, each save as soon as the test lets it arrive. */
function slowServer() {
  let cards = ['1', '2'].map(
    (id, rank) => ({ id, type: 'base', name: `卡片${id}`, rank, hasHide: 1 }) as DataCard,
  )
  const arrivals: ((answer?: object) => void)[] = []
  const store = ({ data }: { data: DataCard | DataCard[] }) =>
    new Promise<object>(done => {
      arrivals.push((answer = {}) => {
        // An answer with a `code` is a refused save and leaves the cards alone. Otherwise whole
        // cards are laid over the stored ones, as the server does, so a save built from outdated
        // fields would undo an earlier one and fail the test. `flat` takes a single card as well
        // as a list.
        if (!('code' in answer))
          cards = cards.map(card => ({ ...card, ...[data].flat().find(({ id }) => id === card.id) }))
        done(answer)
      })
    })
  const answers: Answers = {
    'GET /vuredir/card/info/list': () => ({ data: cards }),
    'POST /vuredir/card/info/detail/edit': store,
    'POST /vuredir/card/info/edit': store,
  }
  async function arrive(answer?: object) {
    // Waits for exactly one pending save, so it also fails when two are sent at once instead of in
    // turn.
    await expect.poll(() => arrivals).toHaveLength(1)
    arrivals.shift()!(answer)
  }
  return { answers, arrive, stored: () => cards }
}
const configData = '{"condition":"new"}'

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
  // Neither save has arrived, so the server still answers with the old settings. The board must
  // lay the newest pending ones over them.
  await board.cardTemplate()
  expect(board.cardList.value).toMatchObject([{ configData: '{"condition":"second"}' }])
  await expect.poll(() => board.cardList.value[0].resData).toBeDefined()

  const lists = () => backend.paths().filter(path => path.endsWith('/info/list'))
  const before = lists().length
  mount(SortCard)
  // The second save is sent only after the first is answered, and the editor may not ask for the
  // list until both are through. Otherwise it would start from old settings.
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
  // The first card is still in the list but already on its way out, so this one counts as the last
  // and gives the first toast.
  await board.clickPopItem('remove', 1)
  await removal
  // The second toast. The list could not be read again, so this depends on the board having set
  // `hasHide` to 0 on its own copy of the first card.
  await board.clickPopItem('remove', 1)
  expect(backend.toasts.filter(text => text === '至少保留一个卡片')).toHaveLength(2)
  const removed = backend.requests.filter(({ path }) => path.endsWith('/detail/edit'))
  expect(removed.map(({ data }) => data.id)).toEqual(['1'])
})

it.each([
  ['stays removed', undefined, 0],
  ['stays when its removal fails', { code: '500', msg: '繁忙' }, 1],
])('a card whose settings change during its removal %s', async (_, answer, hasHide) => {
  const { answers, arrive, stored } = slowServer()
  const { board } = openBoard(answers)
  await board.cardTemplate()
  void board.clickPopItem('remove', 0)
  void board.cardClick(0, { configData })
  // These cards have no `classifyType`, so this tab shows none of them. The waiting save must find
  // its card among all the cards, not just those on show.
  board.tabClick(groups[1])
  // Answers the removal. Only then is the settings save built, so it carries `hasHide` 0 after a
  // success and 1 after a failure.
  await arrive(answer)
  await arrive()
  expect(stored()[0]).toMatchObject({ hasHide, configData })
})

it('keeps what the card editor saves after the user has left it', async () => {
  const { answers, arrive, stored } = slowServer()
  const { board, page } = openBoard(answers)
  await board.cardTemplate()
  hidePage(page)
  const editor = mount(SortCard)
  await editor.tap('卡片1')
  await editor.tap('保存')
  editor.unmount()
  showPage(page)
  // The editor's save is still pending, so this one waits behind it. Built too early, it would
  // send `hasHide` 1 and bring the card back.
  void board.cardClick(0, { configData })
  await arrive()
  await arrive()
  expect(stored()[0]).toMatchObject({ hasHide: 0, configData })
  expect(board.cardList.value.map(card => card.hasHide)).toEqual([0, 1])
})

it('keeps a card whose removal fails', async () => {
  const cards = ['1', '2'].map(id => ({ id, type: 'base', name: id, rank: 1, hasHide: 1 }))
  const { backend, board } = openBoard({ 'GET /vuredir/card/info/list': { data: cards } })
  await board.cardTemplate()
  const failure = { code: '500', msg: '繁忙' }
  // The list fails too, so no reload could bring back a card that was hidden before its removal
  // succeeded.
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
  // The content is the same, but a new object is enough to change the scope. The next check does
  // not wait, because the board drops its figures synchronously.
  board.changeOrgConfirm({ ...org })
  expect(figures()).toBeUndefined()
  await expect.poll(figures).toHaveLength(1)
  const year = { fieldCode: '', allTypeFieldCode: [], type: tabLists[3] }
  board.period.timeChange({ ...year, date: ['2026-01-01', '2026-12-31'] })
  expect(figures()).toBeUndefined()
  await expect.poll(figures).toHaveLength(1)
})

const project = (id: string) => ({ id, name: id, parentId: 'city', type: 3 })
const treeOf = (...ids: string[]) => ({ id: 'city', name: '杭州', type: 2, subNodes: ids.map(project) })
const everything = handleOrgData(flattenOrgTree([treeOf('a', 'b')]))

// Each row holds the stored choice, the projects open today and those that must be counted. A
// choice of everything follows the tree and gains `new`, while a choice of `a` stays `a` as long
// as it is open. Once nothing of the choice is left, all open projects count.
it.each([
  ['everything', everything, ['a', 'b', 'new'], ['a', 'b', 'new']],
  ['everything, as a detail page stores it', defaultOrgSelection(treeOf('a')), ['a', 'new'], ['a', 'new']],
  ['one project', handleOrgData([project('a')]), ['a', 'b', 'new'], ['a']],
  ['a project that has closed', handleOrgData([project('a')]), ['b', 'new'], ['b', 'new']],
])('counts the projects of today for a stored choice of %s', async (_, stored, open, counted) => {
  const card = { id: '1', type: 'budget_range', name: '预算', rank: 1, hasHide: 1 }
  const { backend, board } = openBoard(
    {
      'GET /vuredir/card/info/list': { data: [card] },
      'GET /saas/v2/estate/tree/list': { data: treeOf(...open) },
    },
    stored,
  )
  await board.cardTemplate()
  // The cards start with the stored choice while the tree is read, so only the last request shows
  // the updated one.
  const request = () => backend.requests.findLast(({ path }) => path.endsWith('/budget-range/stat'))
  await expect.poll(() => request()?.data.orgNodes.map(({ id }: OrgNode) => id)).toEqual(counted)
  expect(getOrgSelection().endOrg).toHaveLength(counted.length)
})

it('gives the why-not-buy card another project when its own has gone', async () => {
  const card = { id: '1', type: 'why_not_buy', name: '客户为什么不买', rank: 1, hasHide: 1 }
  setWhyNotBuyConfig({ ...project('gone'), name: '旧项目' })
  // The board's own choice is still valid here; only the card's project has gone.
  setOrgSelection(everything)
  const backend = useBackend({
    'GET /vuredir/card/info/list': { data: [card] },
    'GET /saas/v2/estate/tree/list': { data: treeOf('a', 'b') },
    'POST /vuredir/resistance-point/stat': ({ data }) =>
      data.orgNodes[0].id === 'a' ? { data: [{ className: '首付压力' }] } : { code: '403', msg: '无权限' },
  })
  onTestFinished(backend.end)
  const { root } = mount(CardIndex)
  await expect.poll(() => root.textContent).toContain('首付压力')
  expect(root.textContent).not.toContain('旧项目')
})

it('asks for no figures without a project, which servers would read as all projects', async () => {
  const card = { id: '1', type: 'budget_range', name: '预算', rank: 1, hasHide: 1 }
  // The stored choice is empty and the backend is given no tree, so loading stops before the list
  // of cards is requested.
  const { backend, board } = openBoard({ 'GET /vuredir/card/info/list': { data: [card] } }, {})
  await board.cardTemplate()
  expect(board.list.error).toBe('暂无可查看的项目')
  expect(backend.paths().filter(path => path.endsWith('/stat'))).toEqual([])
})
