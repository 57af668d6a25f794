import { beforeEach, expect, it } from 'vitest'
import { draftKeys } from '@/constants/storage'
import { storage } from '@/platform/storage'
import { getCardPermission, setCardPermission } from '@/utils/cardPermission'
import * as store from './store'

const session = () => {
  storage.clear()
  store.setToken('T')
  store.setAccountSync('13800000001')
  store.setMoreCountSync([
    { token: 'T', phone: '1' },
    { token: 'U', phone: '2' },
  ])
  store.setLoginInfoSync({
    userinfo: { id: '9', name: '许诺', phone: '1' },
    tenant: { id: '11', name: '云栖' },
  })
  storage.set('pendingRecordFile', { userId: '9' })
  storage.set(store.storageKeys.updateVersion, '2.0')
}
beforeEach(session)

it('signs out by clearing, but keeps accounts and recordings that still have to be sent', async () => {
  store.clearStorage()
  expect(store.getToken()).toBe('')
  expect(store.getLoginInfoSync()).toEqual({})
  expect(storage.keys().sort()).toEqual(
    [store.storageKeys.accountInfo, store.storageKeys.updateVersion, 'moreCount', 'pendingRecordFile'].sort(),
  )
  await store.clearStorageAsync()
  expect(storage.get(store.storageKeys.updateVersion)).toBeUndefined()
  expect(store.getAccountSync()).toBe('13800000001')
})

it("clears the user's own drafts, not a colleague's, when the sales module signs out", async () => {
  storage.set(draftKeys.chat, { '9_C2C_im_3': {}, '8_C2C_im_3': {} })
  await store.clearStorageAsync()
  expect(storage.get(draftKeys.chat)).toEqual({ '8_C2C_im_3': {} })
})

it('tells listeners of a project change once, and not of the first project', () => {
  const changes: unknown[] = []
  const failing = store.addEstateChangeListener(() => {
    throw new Error('a listener of its own')
  })
  const stop = store.addEstateChangeListener(change => changes.push(change))
  for (const id of ['1', '1', '2']) store.setEstateInfoSync({ id, tenantId: '11' })
  expect(changes).toEqual([
    { previousEstateInfo: { id: '1', tenantId: '11' }, currentEstateInfo: { id: '2', tenantId: '11' } },
  ])
  failing()
  stop()
  expect(() => store.addEstateChangeListener('no function' as any)).toThrow('项目变化监听器必须是函数')
})

it('drops the badge rights with the project they were given for', () => {
  store.setEstateInfoSync({ id: '1', tenantId: '11' })
  setCardPermission(['app:av:audio'])
  store.setEstateInfoSync({ id: '1', tenantId: '11', name: '云栖雅苑' })
  expect(getCardPermission()).toEqual(['app:av:audio'])
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
  expect(getCardPermission()).toEqual([])
})

it('keeps the tenant when a field of the user changes', () => {
  store.setUserInfoSync({ name: '许小诺' })
  expect(store.getUserInfoSync()).toMatchObject({ id: '9', name: '许小诺', tenant: { id: '11' } })
})

it('answers defaults where nothing is stored', () => {
  storage.clear()
  expect(store.getNfcFirstPage()).toBe('{}')
  expect(store.getImUserInfoSync('')).toEqual({})
  expect(store.getPhoneCustomizedValueSync('phone.im.x.name', 'x')).toBe('x')
  expect(store.compoundMacId()).toBe(store.compoundMacId())
  expect(store.isUserLoginAndEstateReady()).toBe(false)
})

it('names the new project for an outside session', () => {
  store.setThirdResoureTag(true)
  store.setEstateInfoSync({ id: '7', tenantId: '11' })
  expect(atob(store.getThirdAuthProjectInfo())).toBe('{"id":"7","name":"","tenant":{"name":"","id":"11"}}')
})
