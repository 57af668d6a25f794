import { afterEach, beforeEach, expect, it } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { setLoginInfoSync } from '@/qv-base/utils/store'
import { checkAndShowNotice, confirmAndHandleNoticeClose, type NoticePage } from './userNotice'

const signIn = (notice?: string) => setLoginInfoSync({ userinfo: { id: '1', name: '', phone: '', notice } })
const page = (): NoticePage => ({ showNoticePopup: false, noticePopupConfig: {} })

let answer: (isConfirmed: boolean) => void
let asked: any[]
let putBack: () => void
beforeEach(() => {
  storage.clear()
  asked = []
  putBack = standIn('dialogs', {
    ask: (options: object) => {
      asked.push(options)
      return new Promise<boolean>(resolve => (answer = resolve))
    },
  })
})
afterEach(() => putBack())

it.each([undefined, '', '  '])('shows nothing for the notice "%s"', notice => {
  signIn(notice)
  expect(checkAndShowNotice(page())).toBe(false)
})

it('shows a notice until it is confirmed, and the next one again', async () => {
  signIn('周六培训')
  const shown = page()
  expect(checkAndShowNotice(shown)).toBe(true)
  expect(shown).toEqual({
    showNoticePopup: true,
    noticePopupConfig: {
      title: '温馨提示',
      subTitle: '周六培训',
      leftButtonText: '知道了',
      closeOnClickOverlay: false,
    },
  })

  const first = confirmAndHandleNoticeClose(shown)
  // The first call has already set `noticeConfirming`, so this one returns false and opens no
  // second dialog.
  expect(await confirmAndHandleNoticeClose(shown)).toBe(false)
  expect(asked).toHaveLength(1)
  answer(false)
  expect([await first, checkAndShowNotice(shown)]).toEqual([false, true])

  const second = confirmAndHandleNoticeClose(shown)
  // What is on the record when the user confirms counts as seen.
  signIn('周日培训')
  answer(true)
  expect([await second, shown.showNoticePopup, checkAndShowNotice(shown)]).toEqual([true, false, false])
  // Storage keeps just the last confirmed text, 周日培训 here, so going back to 周六培训 counts as a
  // change.
  signIn('周六培训')
  expect(checkAndShowNotice(shown)).toBe(true)
})
