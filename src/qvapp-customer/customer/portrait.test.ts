/*
 * Checks how the portrait analysis is opened for a customer group: the conditions are put into a
 * cache on the server, and the page is opened with the key that comes back. Every test starts with
 * a logged-in user, a stored filter and a page opener that only records addresses. Refused
 * openings must leave that filter as it was, and a successful one clears it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import { getTempGroupInfo, setTempGroupInfo } from '../utils/storage'
import { openPortrayal } from './portrait'

const cache = 'POST /customer/out/save-cache'
const conditions = [{ fieldCode: 'age', fieldFormat: 2, values: ['30'] }]
/**
 * The group carries no conditions of its own here; the tests that get past the first checks supply
 * them through the detail request.
 */
const saved = { groupId: '12', groupName: '近期到访', count: 3, isEmpty: false, tempCondition: {} }
const storedFilter = () => getTempGroupInfo().tempCondition.conditions

let backend: ReturnType<typeof useBackend>
let opened: string[]
let putBack: () => void
beforeEach(() => {
  storage.clear()
  const userinfo = { id: '9', name: '', phone: '138' }
  setLoginInfoSync({ userinfo, tenant: { id: '11', name: '' } })
  setEstateInfoSync({ id: '1101', tenantId: '11' })
  setTempGroupInfo({ tempCondition: { groupIds: [], conditions } })
  backend = useBackend({ [cache]: { data: { key: 'k1' } } })
  opened = []
  putBack = standIn('pages', { openPage: async (url: string) => (opened.push(url), { ok: true }) })
})
afterEach(() => {
  putBack()
  backend.end()
})

it.each([
  ['without rows', { isEmpty: true }, ['当前分组无客户，无法启动画像分析']],
  ['with a count of 0', { count: 0 }, []],
])('a group %s opens no analysis and leaves the stored filter alone', async (_, group, toasts) => {
  expect(await openPortrayal({ ...saved, ...group })).toBe(false)
  // Both groups are refused before any request is sent, but only the one marked as empty tells the
  // user why.
  expect([backend.toasts, backend.paths(), opened]).toEqual([toasts, [], []])
  expect(storedFilter()).toEqual(conditions)
})

it('opens no analysis over a page that the user has gone to meanwhile', async () => {
  // The answer is a function so that the page changes exactly while `openPortrayal` waits for it.
  backend.answers['GET /customer/customer-group/detail'] = () => {
    stack.push(makePage('/another', undefined, undefined, 0))
    return { data: {} }
  }
  expect(await openPortrayal(saved)).toBe(false)
  expect(opened).toEqual([])
  // The page stack belongs to its module and outlives the test, so the pushed page has to be
  // removed.
  stack.length = 0
})

it('hands over a saved group with its time condition, and clears the stored filter', async () => {
  // The rule names this condition by `filedCode` and `filed`; the cache must hold it under
  // `fieldCode` and `fieldName`.
  const time = { filedCode: 'follow_time', filed: '跟进时间', fieldFormat: 5, values: ['a', 'b'] }
  backend.answers['GET /customer/customer-group/detail'] = {
    data: { rule: JSON.stringify({ conditions: [...conditions, time] }) },
  }
  expect(await openPortrayal(saved)).toBe(true)
  const { data } = backend.requests.find(({ path }) => path.endsWith('/save-cache'))!
  // Arrays have to match in length here, so the age condition from the rule must not appear beside
  // the time condition.
  expect(JSON.parse(data.cacheStr)).toMatchObject({
    title: '近期到访',
    groupId: '12',
    actionInfo: { fieldName: '临时分组' },
    tempCondition: { groupIds: ['12'], conditions: [{ fieldCode: 'follow_time', fieldName: '跟进时间' }] },
  })
  expect(opened).toEqual(['/qvapp-customer/portrait/index?key=k1&source=customer'])
  expect(storedFilter()).toBeUndefined()
})
