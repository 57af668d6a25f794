/*
 * Mounts the popup against a fake backend that carries out a handover but loses its answer, then
 * confirms a second time. The refusal that follows must count as success, because the visit detail
 * by then names the chosen colleague.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import LastVisitBindPop from './LastVisitBindPop.vue'

it('counts a visit as handed over when only the answer was lost', async () => {
  let majorSaleUser = { id: '1' }
  const backend = useBackend({
    'GET /ai-voice/organization/user/sales-list': { data: [{ userId: '2', userName: '乔安' }] },
    'GET /ai-voice/app/virtually/visit/virtually-visit-detail': () => ({
      data: { visit: { majorSaleUser } },
    }),
    'GET /ai-voice/app/virtually/visit/colleague-reception'({ data }) {
      // The second confirm ends here, since the first one already made user 2 the owner before its
      // answer was lost.
      if (majorSaleUser.id === data.userId) return { code: '400', msg: '请选择其他同事' }
      majorSaleUser = { id: data.userId }
      return new Error('request:fail')
    },
  })
  onTestFinished(backend.end)
  const onReflash = vi.fn()
  const info = { virtuallyVisitId: '8', customer: { name: '陆先生' }, visit: { id: '5' } }
  const { tap } = mount(LastVisitBindPop, { visible: true, info, onReflash })
  await tap('同事帮我代接')
  await tap('乔安')
  await tap('确定')
  await expect.poll(() => backend.toasts).toEqual(['网络开小差～'])
  await tap('确定')
  await vi.waitFor(() => expect(onReflash).toHaveBeenCalledOnce())
})
