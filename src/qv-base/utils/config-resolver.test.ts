import { expect, it, vi } from 'vitest'
import * as log from '@/platform/log'
import { parseCardCustomParams, resolveConfigParams } from './config-resolver'

vi.mock('./store', () => ({
  getLoginInfoSync: () => ({ userinfo: { phone: '138' }, tenant: { id: 't1' } }),
  getRoleInfoSync: () => ({}),
  getEstateInfoSync: () => ({ id: 'e1' }),
}))

it('fills every placeholder of a text that has a value, the caller first', () => {
  const text = '/a?id={cfg_vorId}&p={cfg_phone}&x={cfg_none}&again={cfg_vorId}&e={cfg_estateId}'
  expect(resolveConfigParams(text, { cfg_vorId: '7', cfg_phone: '139', cfg_none: '' })).toBe(
    '/a?id=7&p=139&x={cfg_none}&again=7&e=e1',
  )
})

it('fills only those values of a record that are a placeholder as a whole', () => {
  const nested = { id: '{cfg_vorId}' }
  const record = { id: '{cfg_vorId}', none: '{cfg_none}', text: 'id {cfg_vorId}', size: 3, nested }
  expect(resolveConfigParams(record, { cfg_vorId: '7' })).toEqual({ ...record, id: '7', none: '' })
})

it('reads parameters that are missing or no JSON as none', () => {
  const reported = vi.spyOn(log, 'reportError')
  expect([undefined, '', '{oops'].map(text => parseCardCustomParams(text))).toEqual([{}, {}, {}])
  expect(reported).toHaveBeenCalledTimes(1)
  expect(parseCardCustomParams('{"id":"{cfg_vorId}"}', { cfg_vorId: '7' })).toEqual({ id: '7' })
})
