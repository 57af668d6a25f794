import { h, reactive } from 'vue'
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import Barselect from './Barselect.vue'

it('accepts no further changes while the chosen fields are being saved', async () => {
  let end = (_isSaved: boolean) => {}
  const save = () => new Promise<boolean>(done => (end = done))
  const field = { fieldId: '1', fieldName: '年龄', canRemove: true }
  const state = reactive({ visible: true, selected: [field], notSelected: [], save })
  const { root, tap } = mount(() => h(Barselect, state))
  await tap('编辑')
  await tap('完成')
  await expect.poll(() => root.querySelector('.dimensions')!.closest('[inert]')).toBeTruthy()
  end(true)
  await expect.poll(() => root.textContent).toContain('编辑')
  await expect.poll(() => root.querySelector('[inert]')).toBeNull()
})
