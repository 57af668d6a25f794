import { expect, it, onTestFinished } from 'vitest'
import { storage } from '@/platform/storage'
import { mount } from '@/qv-base/testing/mount'
import { setAccountSync, setLoginInfoSync, type UserRecord } from '@/qv-base/utils/store'
import ForceResetPwd from './forceResetPwd.page.vue'

it('is for the signed-in user on a phone that a colleague used last', async () => {
  onTestFinished(() => storage.clear())
  setAccountSync('13800000003')
  setLoginInfoSync({ userinfo: { phone: '13800000006' } as UserRecord })
  const { root } = mount(ForceResetPwd)
  await expect.poll(() => root.querySelector('input')!.value).toBe('138 0000 0006')
})
