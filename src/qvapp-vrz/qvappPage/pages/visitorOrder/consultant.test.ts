import { expect, it, vi } from 'vitest'
import { badge } from '@/platform/badge'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import FollowUp from '../visitorFollowUp/index.page.vue'
import ConsultantVisits from './consultant.page.vue'

it('stops the badge when the visit was completed on a form that had been reloaded', async () => {
  saveAuthConfig({ user: { currentRoleCode: 'ZYGW' } as any, aiVoiceCard: { sn: 'HB1' } })
  vi.spyOn(badge, 'status').mockResolvedValue({ code: 200, data: 3, msg: '' })
  const stop = vi.spyOn(badge, 'stopRecording').mockResolvedValue({ code: 200, data: null, msg: '' })
  const sent = answerWith({
    '/get-follow-detail': { form: [{ data: [{ fieldFormat: 1, fieldName: '备注', fieldValue: '再来' }] }] },
    '/visit/complete': { uploadVoice: true },
  })
  const query = 'from=visitList&pageType=edit&oppId=1&visitId=5&pendingComplete=1'
  const form = mount(FollowUp, {}, `/?${query}&eventKey=visitCompleteVoice:0`)
  await form.tap('保存')
  await expect.poll(() => sent('/save-follow')).toHaveLength(1)
  form.unmount()
  mount(ConsultantVisits)
  await expect.poll(() => stop.mock.calls).toHaveLength(1)
})
