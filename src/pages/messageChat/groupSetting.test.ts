import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { noSuchGroup } from '@/platform/chat/records'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { im } from '@/qv-base/utils/tim'
import GroupSetting from './groupSetting.page.vue'

const done = { code: '0', msg: '' }
const members = vi.spyOn(im, 'getGroupMemberList')

beforeEach(() => {
  const group = { groupID: 'g', name: '云栖项目组', memberCount: 1 }
  vi.spyOn(im, 'getGroupProfile').mockResolvedValue({ ...done, data: { group } } as never)
  const memberList = [{ userID: '1', nick: '许诺' }]
  // The reset also drops a one-time answer that a test left unused, which would otherwise reach
  // the next test first.
  members.mockReset().mockResolvedValue({ ...done, data: { memberList } } as never)
})

const open = () => mount(GroupSetting, {}, '?groupID=g')

it('keeps the name that is typed while the one before is still being saved', async () => {
  let saved = () => {}
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  // The promise is created right here, so `saved` is already usable, and the save stays open until
  // the test calls it.
  vi.spyOn(im, 'updateGroupProfile').mockReturnValue(
    new Promise(resolve => (saved = () => resolve(done as never))),
  )
  const { root, tap } = open()
  const dialog = () => root.querySelector('[role=dialog]')
  await tap('群名称')
  await tap('确定')
  dialog()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await expect.poll(dialog).toBeNull()
  await tap('群名称')
  // The first save ends while the second dialog is open. Closing the dialog on that answer would
  // lose what is being typed.
  saved()
  // A closed dialog is gone after its transition.
  for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame)
  expect(dialog()).toBeTruthy()
})

it('says that the members failed to load, and loads them on a tap', async () => {
  // Applies to the first load alone; the tap then gets the list that `beforeEach` has set.
  members.mockResolvedValueOnce({ code: '-1', msg: '', data: {} } as never)
  const { root, tap } = open()
  await tap('成员加载失败')
  await expect.poll(() => root.textContent).toContain('许诺')
  expect(root.textContent).not.toContain('成员加载失败')
})

// The Chinese message of the service is shown as it is. An English one, or no answer at all, gives
// the general text instead.
it.each([
  [{ code: 10007, msg: '仅群主可修改', data: {} }, '仅群主可修改'],
  [{ code: 10007, msg: 'not permitted', data: {} }, '修改失败，请重试'],
  [undefined, '修改失败，请重试'],
])('says that the service has not changed the name: %j', async (answer, text) => {
  const showToast = vi.fn()
  onTestFinished(standIn('dialogs', { showToast }))
  vi.spyOn(im, 'updateGroupProfile').mockResolvedValueOnce(answer as never)
  const { root, tap } = open()
  await tap('群名称')
  await tap('确定')
  await vi.waitFor(() => expect(showToast).toHaveBeenCalledExactlyOnceWith(text))
  // The dialog stays open, so the typed name is not lost and can be saved again.
  expect(root.querySelector('[role=dialog]')).toBeTruthy()
})

it('leaves the page when the group was quit without an answer', async () => {
  const toasts: string[] = []
  const showToast = (text: string) => void toasts.push(text)
  onTestFinished(standIn('dialogs', { ask: async () => true, showToast }))
  vi.spyOn(im, 'deleteConversation').mockResolvedValue(undefined)
  // The first attempt gets no answer, the following ones hear that there is no such group.
  const quit = vi.spyOn(im, 'quitGroup').mockResolvedValueOnce(undefined)
  quit.mockResolvedValue({ code: noSuchGroup, msg: '', data: {} } as never)
  const { tap } = open()
  await tap('退出群聊')
  // The profile still loads at this point, so the group counts as not quit and the user is told to
  // try again.
  await vi.waitFor(() => expect(toasts).toEqual(['退出失败，请重试']))
  // Changed after the first attempt, because the page needs the profile to open. Now that the
  // group is gone, the second attempt is reported as a success.
  vi.spyOn(im, 'getGroupProfile').mockResolvedValue({ code: noSuchGroup, msg: '', data: {} } as never)
  await tap('退出群聊')
  await vi.waitFor(() => expect(toasts).toEqual(['退出失败，请重试', '退出群聊成功']))
})
