/*
 * Checks that what the customer pages store is kept apart by project, survives damaged records and
 * is read back in the expected order. Before each test the storage is emptied and a user, a tenant
 * and a project are set. Damaged or prepared records are written straight to storage under
 * '138_11_1101', which is phone, tenant id and project id, and are then read through the getters.
 * The last test carries stored history on into the rebuilt drill-down filter.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import {
  customerStorageKeys,
  getCachedDetailMenus,
  getRecentFilters,
  getTempGroupInfo,
  markForceTempGroup,
  resetTempGroupInfo,
  saveRecentFilters,
  setTempGroupInfo,
  takeForceTempFlag,
} from './storage'
import { buildTempConditionFromHistory } from './utils'

/**
 * Changes the project while the tenant stays '11', so just the last part of the key '138_11_1101'
 * differs.
 */
const work = (estateId: string) => setEstateInfoSync({ id: estateId, name: '', tenantId: '11' })
beforeEach(() => {
  storage.clear()
  setLoginInfoSync({ userinfo: { id: '9', name: '', phone: '138' }, tenant: { id: '11', name: '' } })
  work('1101')
})

describe('the temporary group', () => {
  it('is kept for each project, and built from loose parts', () => {
    // Without a `tempCondition` the setter builds one from the loose parts; the two that are not
    // given become [] and ''.
    setTempGroupInfo({ conditions: [{ fieldCode: 'age' }] })
    work('1102')
    expect(getTempGroupInfo()).toEqual({ groupId: '0', actionInfo: {}, isChange: false, tempCondition: {} })
    // Removes the record of 1102 only; the one of 1101 must still be there below.
    resetTempGroupInfo()
    work('1101')
    expect(getTempGroupInfo().tempCondition).toEqual({
      conditions: [{ fieldCode: 'age' }],
      groupIds: [],
      groupName: '',
    })
  })

  // Damage on four levels: the map is a string, the map is a list, the user's record is a string,
  // the condition is a number. The list needs a second pair of brackets because `it.each` spreads
  // the outer one into arguments.
  it.each([
    ['no map'],
    [['a list']],
    [{ '138_11_1101': 'no record' }],
    [{ '138_11_1101': { tempCondition: 7 } }],
  ])('is replaced when its record is damaged: %j', damaged => {
    storage.set(customerStorageKeys.cusTempCondition, damaged)
    expect(getTempGroupInfo().tempCondition).toEqual({})
    // Writing must work over the damage as well, since the setter first spreads the old record.
    setTempGroupInfo({ groupIds: ['3'] })
    expect(getTempGroupInfo().tempCondition.groupIds).toEqual(['3'])
  })

  it('drops what is no condition from a damaged filter', () => {
    // `groupIds` is present but no list, so it becomes []; null and 'x' are no records and are
    // dropped. No `groupName` was stored, so none appears.
    const tempCondition = { groupIds: 'all', conditions: [null, 'x', { fieldCode: 'age' }] }
    storage.set(customerStorageKeys.cusTempCondition, { '138_11_1101': { tempCondition } })
    expect(getTempGroupInfo().tempCondition).toEqual({ groupIds: [], conditions: [{ fieldCode: 'age' }] })
  })

  it('is asked for once', () => {
    markForceTempGroup()
    // The first call removes the mark that it finds, so the second finds none.
    expect([takeForceTempFlag(), takeForceTempFlag()]).toEqual([true, false])
  })
})

it('keeps the last twenty filters, newest first', () => {
  // The 21st filter pushes out the first, which leaves 21 down to 2.
  for (let count = 1; count <= 21; count++) saveRecentFilters(count)
  const kept = getRecentFilters().map(({ params }) => params)
  expect([kept.length, kept[0], kept.at(-1)]).toEqual([20, 21, 2])
})

it('leads stored menus with those that may not be missing', () => {
  storage.set(customerStorageKeys.detailMenus, {
    '138_11_1101': [{ type: 'chooseCollaborator', icon: 'icon-share' }],
  })
  // customerPainPoint was not stored and comes first with its default icon; chooseCollaborator was
  // stored and keeps its own icon under the new prefix.
  expect(getCachedDetailMenus().map(({ type, icon }) => [type, icon])).toEqual([
    ['customerPainPoint', 'i-hlv-user-tag-fill'],
    ['chooseCollaborator', 'i-hlv-share'],
  ])
  storage.set(customerStorageKeys.detailMenus, 'damaged')
  // Anything but a list gives the eight default rows, the hidden one included.
  expect(getCachedDetailMenus()).toHaveLength(8)
})

it('puts a drill-down filter together from the entries on which it builds', () => {
  // With no history there is no entry to take a group from, so `groupId` is absent.
  expect(buildTempConditionFromHistory()).toEqual({ tempCondition: { groupIds: [], conditions: [] } })
  const entry = (groupId: string, values: string[], relation?: string[]) => ({
    groupId,
    relation,
    tempCondition: { groupIds: ['3', groupId], conditions: [{ fieldCode: 'age', fieldFormat: 2, values }] },
  })
  storage.set(customerStorageKeys.drillHistory, {
    '138_11_1101': {
      historyKeys: ['a', 'b', 'c'],
      historyMap: { a: entry('1', ['x']), b: entry('2', ['y']), c: entry('5', ['x', 'z'], ['a', 'b']) },
    },
  })
  // No key is given, so the newest entry, c, is used after a and b. The groups 3, 1, 3, 2, 3, 5
  // shrink to 3, 1, 2, 5, and the three conditions on age become one with x, y and z.
  const { groupId, tempCondition } = buildTempConditionFromHistory()
  expect([groupId, tempCondition.groupIds]).toEqual(['5', ['3', '1', '2', '5']])
  expect(tempCondition.conditions.map(({ values }) => values)).toEqual([['x', 'y', 'z']])
})
