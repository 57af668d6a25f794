import { expect, it, vi } from 'vitest'
import { typeInto, mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import DealDetail from './detail-unocss.page.vue'

vi.mock('@/platform/dialogs')
vi.mock('@/qvapp-vrz/composables/useRoleFlags', async () => {
  const { ref } = await import('vue')
  return { useRoleFlags: () => ({ isConsultant: ref(true), isSaleManager: ref(false) }) }
})

const customer = { oppId: '1', name: '林晓', phones: ['13812346620'], cardNo: 'E1', cardType: 2 }

it.each([
  ['as it was typed', '江南路1号', undefined],
  ['corrected', '江南路1号', '滨江路2号'],
  ['emptied', '江南路1号', ''],
])('sends a rejected application again with the address %s', async (_, address, typed) => {
  const sent = answerWith({
    '/app/detail': { auditingStatus: 2, detailApplyType: 50, customers: [{ ...customer, address }] },
  })
  const { root, tap } = mount(DealDetail, {}, '?applyId=7')
  const field = () => root.querySelector<HTMLInputElement>('input[aria-label="通讯地址"]')
  await vi.waitFor(() => expect(field()?.value).toBe(address))
  if (typed !== undefined) await typeInto(field(), typed)
  await tap('重新提交')
  await vi.waitFor(() => expect(sent('/app/add')).toHaveLength(1))
  expect(sent('/app/add')[0].customers).toEqual([
    { oppId: '1', name: '林晓', phones: '13812346620', cardNo: 'E1', cardType: 2, address: typed ?? address },
  ])
})
