/*
 * Mounts the clue page with a stored phone number and taps the copy button, to check what reaches
 * the phone's clipboard function.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import ClueDetail from './index.page.vue'

it('copies the number without its area code', async () => {
  // The number is stored with its area code and an underscore in front; only the part after the
  // underscore may be copied.
  answerWith({ '/estate-clue/v1/detail': { nickName: '林晓', phone: '86_13811112222' } })
  const copyText = vi.fn()
  onTestFinished(standIn('share', { copyText }))
  await mount(ClueDetail, {}, '?clueId=5').tap('复制手机号')
  await vi.waitFor(() => expect(copyText).toHaveBeenCalledWith('13811112222'))
})
