/*
 * Stores a choice and the tip flag for user 1, tenant 7, project a, then signs in again and reads
 * both back. The choice is keyed by phone and tenant, the tip by phone alone.
 */
import { expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import { getRealTimeConfig, isTipShown, setRealTimeConfig, setTipShown } from './vureDirStorage'

function signIn(phone: string, tenantId: string, estateId: string) {
  setLoginInfoSync({ userinfo: { id: phone, name: '沈岚', phone }, tenant: { id: tenantId, name: '云栖' } })
  setEstateInfoSync({ id: estateId })
}

// An empty object is what the getter gives when its key holds no record.
it.each([
  ['another project', ['1', '7', 'b'], { type: 'reception' }, true],
  ['another tenant', ['1', '8', 'a'], {}, true],
  ['another user', ['2', '7', 'a'], {}, false],
])('shows %s only what is shared with it', (_, [phone, tenantId, estateId], config, tip) => {
  storage.clear()
  signIn('1', '7', 'a')
  setRealTimeConfig({ type: 'reception' })
  setTipShown()
  signIn(phone, tenantId, estateId)
  expect([getRealTimeConfig(), isTipShown()]).toEqual([config, tip])
})
