/*
 * Checks the project switcher against a fake backend: which tenants and projects it shows, how a
 * search replaces them, and which rows it refuses to enter. `open` builds the page with default
 * answers that a test can override, loads it once and returns it; `ids` and `tenants` reduce its
 * lists to ids for comparison. The current project is 1 of tenant 11 in each test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { effectScope } from 'vue'
import { storage } from '@/platform/storage'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import { useEstateSwitch } from './useEstateSwitch'

const list = 'GET /saas/v2/tenant/estate/list'
const recent = 'GET /saas/app-estate-switch-log/list'
/**
 * `enable` 0 makes a closed project, such as 2 in the groups below.
 */
const estate = (estateId: string, enable = 1) => ({ estateId, estateName: estateId, enable })
const groups = {
  data: [
    { tenantId: '11', tenantName: '甲', estateList: [estate('1'), estate('2', 0)] },
    { tenantId: '12', tenantName: '乙', estateList: [estate('3')] },
  ],
}
const used = (...ids: string[]) => ({
  data: ids.map(id => ({ ...estate(id), tenantId: '11', tenantName: '甲' })),
})

let backend: ReturnType<typeof useBackend>
/**
 * Detached and shared by the tests, so that the composable's computed values have an owner outside
 * a component.
 */
const scope = effectScope(true)
beforeEach(() => {
  storage.clear()
  setEstateInfoSync({ id: '1', tenantId: '11' })
})
afterEach(() => backend.end())

async function open(answers: Answers = {}) {
  backend = useBackend({ [list]: groups, [recent]: used('1', '3'), ...answers })
  const page = scope.run(useEstateSwitch)!
  await page.load()
  return page
}
const ids = ({ estateList }: ReturnType<typeof useEstateSwitch>) =>
  estateList.value.map(({ estateId }) => estateId)
const tenants = ({ tenantList }: ReturnType<typeof useEstateSwitch>) =>
  tenantList.value.map(({ tenantId }) => tenantId)

// Columns are the expected tenant ids, rows the projects of the selected one. Two recent projects
// add group 0 in front, so 1 and 3 show; a single one adds no group, so tenant 11 comes first with
// 1 and 2. Only the row without tenants expects the status `failed`.
it.each<[string, Answers, string[], string[]]>([
  ['the recent projects first', {}, ['0', '11', '12'], ['1', '3']],
  ['no group for a single recent project', { [recent]: used('1') }, ['11', '12'], ['1', '2']],
  ['the tenants when the recent ones fail', { [recent]: new Error('offline') }, ['11', '12'], ['1', '2']],
  ['nothing when the tenants fail', { [list]: { code: '500', msg: '忙' } }, [], []],
])('shows %s', async (_, answers, columns, rows) => {
  const page = await open(answers)
  expect([tenants(page), ids(page), page.state.status === 'failed', page.state.loading]).toEqual([
    columns,
    rows,
    !columns.length,
    false,
  ])
})

it('shows the hits of all tenants in one list, and the page again when the text is gone', async () => {
  const page = await open()
  page.searchKey.value = ' 1 '
  await page.search()
  // The spaces are trimmed off before the text is sent.
  expect(backend.requests.at(-1)?.data).toEqual({ searchKey: '1' })
  expect([ids(page), page.searchStatus.value, page.activeTenantIndex.value]).toEqual([
    ['1', '2', '3'],
    true,
    -1,
  ])
  await page.load()
  expect([ids(page), page.searchStatus.value]).toEqual([['1', '3'], false])
})

it('drops the answer to an older text', async () => {
  let answerOld = (_: object) => {}
  const page = await open()
  // The old text's request stays open until `answerOld` is called, after the new text has already
  // been answered with no tenants.
  backend.answers[list] = ({ data }) =>
    data.searchKey === '旧' ? new Promise(resolve => (answerOld = resolve)) : { data: [] }
  page.searchKey.value = '旧'
  const old = page.search()
  page.searchKey.value = '新'
  await page.search()
  answerOld(groups)
  await old
  expect([tenants(page), page.state.loading]).toEqual([[], false])
})

// Neither row may cause a request. The current project is passed over silently, the closed one
// with a toast.
it.each([
  ['the current project', { ...estate('1'), tenantId: '11', tenantName: '' }, []],
  ['a closed one', { ...estate('2', 0), tenantId: '11', tenantName: '' }, ['暂无权限']],
])('does not move to %s', async (_, row, toasts) => {
  const page = await open()
  const before = backend.requests.length
  await page.chooseEstate(row)
  expect([backend.toasts, backend.requests.length - before]).toEqual([toasts, 0])
})
