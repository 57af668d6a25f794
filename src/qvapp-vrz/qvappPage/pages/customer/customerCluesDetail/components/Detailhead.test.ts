/*
 * Checks the phone numbers in the head of the customer page: which of them get a call button, what
 * is dialled, and which calls are reported to the server.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import Detailhead from './Detailhead.vue'

it('offers calls only to numbers at which somebody answers, and reports those that began', async () => {
  saveAuthConfig({ user: { currentRoleCode: 'ZYGW' } as any })
  const sent = answerWith({})
  onTestFinished(() => void vi.restoreAllMocks())
  // The first call fails to start and the later ones succeed.
  const dial = vi.fn().mockRejectedValueOnce(new Error())
  onTestFinished(standIn('apps', { dial }))
  // Only the last two of these five numbers get a button. One is dialled without its 86 prefix,
  // the other with its leading zeros intact.
  const phone = '20000001766720331,139****2222,V8A-1,86_13800001111,0085266123456'
  const { root, tap } = mount(Detailhead, { crmUserInfo: { name: '林晓', phone, unionId: '7' } })
  expect(root.querySelectorAll('[aria-label^=拨打]')).toHaveLength(2)
  await tap('拨打', 0)
  await tap('拨打', 1)
  await vi.waitFor(() => expect(dial.mock.calls).toEqual([['13800001111'], ['0085266123456']]))
  // Both numbers were dialled, but only the second call began, so it is the only one reported.
  await vi.waitFor(() => expect(sent('/up-call-phone')).toMatchObject([{ phone: '0085266123456' }]))
})
