import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import InputPhone from './input.page.vue'

it.each([
  ['+852 9123 4567', '+852', '91234567', '0085291234567'],
  ['+86 139-0000-0001', '+86', '13900000001', '13900000001'],
  ['1390000000123', '+86', '', undefined],
])('takes a pasted %s as it is meant, or not at all', async (pasted, area, shown, checked) => {
  const showToast = vi.fn()
  onTestFinished(standIn('dialogs', { showToast }))
  onTestFinished(() => void vi.restoreAllMocks())
  const sent = answerWith({ '/v1/phone': { status: 1 } })
  const { root } = mount(InputPhone)
  const field = root.querySelector('input')!
  await typeInto(field, pasted)
  expect([root.querySelector('.area')?.textContent, field.value]).toEqual([area, shown])
  if (checked) await expect.poll(() => sent('/v1/phone')[0]?.phone).toBe(checked)
  else expect(showToast).toHaveBeenCalledWith('手机号格式不正确')
})

it('keeps the first digits of a search that look like an area code', async () => {
  const { root } = mount(InputPhone)
  const field = root.querySelector('input')!
  await typeInto(field, '00853')
  expect([root.querySelector('.area')?.textContent, field.value]).toEqual(['+86', '00853'])
})
