/*
 * Checks the helpers behind the service object against a session written through the store: phone
 * numbers, permissions, roles, edition and menus, then versions, formats and own addresses. The
 * bare import of the industry module matters, because loading it registers the test that the
 * edition check asks.
 */
import { beforeEach, expect, it } from 'vitest'
import { isOwnAddress, isLunexEdition } from '@/config/baseUrl'
import { storage } from '@/platform/storage'
import { checkIsOperator, hasMenu, hlv, verifyPhone, verifyQvStaticAuth } from './hlv'
import './industry'
import { isConsultantRole, isManagerRole } from './roles'
import * as store from './store'
import { checkVersion, createMacId, formatPhone, getDataType } from './tools'

beforeEach(() => storage.clear())

it.each([
  ['13800000001', true],
  ['12800000001', false],
  ['1380000000', false],
  ['138000000011', false],
  ['138 0000 0001', false],
])('%s is a mobile number: %s', (phone, isPhone) => expect(verifyPhone(phone)).toBe(isPhone))

// "visit*" is cut to "visit", which stands inside "app:visit:create". A lone "*" leaves an empty
// beginning, found even in an empty list.
it.each([
  [['*'], 'any', true],
  [['app:visit:create'], 'visit*', true],
  [['app:visit'], 'app:other', false],
  [undefined, '*', true],
  [undefined, 'app', false],
])('with the permissions %s, "%s" passes: %s', (permissions, code, passes) => {
  store.setLoginInfoSync({ permissions })
  expect(verifyQvStaticAuth(code)).toBe(passes)
})

it('knows roles, edition and menus from the session', () => {
  // With an empty session only the agent page passes, as it needs no stored menu.
  expect([isManagerRole(), isLunexEdition(), hasMenu(''), hasMenu('/qvapp-resources/ai/agent')]).toEqual([
    false,
    false,
    false,
    true,
  ])
  const role = (roleCode: string, isOperator = 0) => ({ roleCode, roleName: roleCode, isOperator })
  // The tenant role alone is an operator, so asking for the project says no and asking without a
  // scope says yes.
  store.setRoleInfoSync({ tenantRole: role('tenantAdmin', 1), estateRole: role('consultant') })
  expect([isManagerRole(), isConsultantRole(), checkIsOperator('estate'), checkIsOperator()]).toEqual([
    false,
    true,
    false,
    true,
  ])
  // Without a project role the tenant role decides, and tenantAdmin then counts as a manager.
  store.setRoleInfoSync({ tenantRole: role('tenantAdmin') })
  store.setLoginInfoSync({ tenant: { id: '1', name: '', industryIdentifier: 1 } })
  expect([isManagerRole(), isLunexEdition()]).toEqual([true, true])
  expect(hlv.store.getLoginInfoSync().tenant?.id).toBe('1')
})

it('compares versions and writes phones', () => {
  // Parts compare as numbers, so 10 is above 9, and a missing part equals 0. A version that is no
  // string gives 0.
  const pairs = [
    ['1.10', '1.9'],
    ['2.3', '2.3.0'],
    ['2.3.9', '2.3.10'],
    [1, '2'],
  ]
  expect(pairs.map(([a, b]) => checkVersion(a, b))).toEqual([1, 0, -1, 0])
  // The space after the second group stays when no digits follow it.
  expect([formatPhone(' 138 00000001'), formatPhone('1234567')]).toEqual(['138 0000 0001', '123 4567 '])
  expect(createMacId('x')).toMatch(/^x[a-z0-9]{1,7}$/)
  expect([NaN, new Date(), null, async () => {}].map(getDataType)).toEqual([
    'number',
    'unknown',
    'null',
    'function',
  ])
})

// A path without an origin is not taken for an own address, nor is one with a user name before the
// host.
it.each([
  [`${location.origin}/web/x`, true],
  [`http://user@${location.host}/`, false],
  ['https://other.net/', false],
  ['/web/x', false],
])('%s is an own address: %s', (address, isOwn) => expect(isOwnAddress(address)).toBe(isOwn))
