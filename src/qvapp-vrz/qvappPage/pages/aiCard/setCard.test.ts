/*
 * Checks the card settings page where answers arrive late or get lost. In the first test an old
 * load ends after a newer save; in the second an upload is stored although its answer fails. The
 * stubbed answers read variables of the test, so a later load sees what was stored in between.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { cardApi } from '@/vorenza/qv-base/api/card'
import { subAppRefreshEvents } from '@/vorenza/qv-base/utils/refreshEvents'
import SetCard from './setCard.page.vue'

it('keeps a saved text on screen when an older load of the card ends after it', async () => {
  let post = '顾问'
  const late: (() => void)[] = []
  let isLate = false
  const sent = answerWith({
    '/get-card': () => {
      // Copied when the request arrives, so the delayed answer still carries the old post after
      // the save has changed it.
      const card = { post }
      return isLate ? new Promise(done => late.push(() => done(card))) : card
    },
    '/card/v1/post': ({ baseStr }: { baseStr: string }) => void (post = baseStr),
  })
  const { root, tap } = mount(SetCard)
  await expect.poll(() => root.textContent).toContain('顾问')
  isLate = true
  events.emit(subAppRefreshEvents.template)
  await tap('职位')
  await typeInto(root.querySelector('textarea'), '经理')
  await tap('确定')
  await expect.poll(() => sent('/card/v1/post')).toHaveLength(1)
  // The popup has closed, so the save is finished before the older loads are released.
  await expect.poll(() => root.querySelector('textarea')).toBeNull()
  late.forEach(end => end())
  // Gives the page time to apply the late answer; without this the check could pass before the old
  // text had a chance to return.
  await new Promise(done => setTimeout(done))
  expect(root.textContent).toContain('经理')
})

it('looks for a picture whose answer was lost, also after another upload was refused', async () => {
  const attachImg: object[] = []
  answerWith({ '/get-card': () => ({ attachImg: [...attachImg] }) })
  // The picture is stored first and the call fails afterwards, just as when only the answer is
  // lost.
  const upload = vi.spyOn(cardApi, 'uploadFiles').mockImplementation(async () => {
    attachImg.push({ id: attachImg.length, url: 'a.jpg' })
    throw { code: '-88' }
  })
  // A refused upload of another kind must not make the page forget that the earlier one is still
  // unresolved.
  const replaceCode = vi.spyOn(cardApi, 'setCardQrcode').mockRejectedValue({ code: '400' })
  const putBack = [
    standIn('dialogs', { chooseAction: async () => 1 }),
    standIn('media', { choosePictures: async () => [{ path: 'a.jpg', size: 1 }] }),
  ]
  onTestFinished(() => putBack.forEach(put => put()))
  const { root, tap } = mount(SetCard)
  await tap('去添加', -1)
  await vi.waitFor(() => expect(upload).toHaveBeenCalled())
  await tap('更换二维码')
  await vi.waitFor(() => expect(replaceCode).toHaveBeenCalled())
  // The same tap now has to find the stored picture by loading the card, not by uploading it a
  // second time.
  await tap('去添加', -1)
  await expect.poll(() => root.querySelector('img[src*="a.jpg"]')).toBeTruthy()
  expect(upload).toHaveBeenCalledOnce()
})
