/*
 * Tests the message list of a conversation against scripted answers of the chat service: paging,
 * sending, catching up and finding lost messages. Messages are named after their time, so m5 was
 * written at 5 and the expected order can be read off the names. Each `start` is one visit to the
 * same conversation, and visits share the unsent messages in storage. Group names and the chat
 * header's member count and failures are tested here as well.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { noSuchGroup } from '@/platform/chat/records'
import { storage } from '@/platform/storage'
import { isRefusal } from '@/qv-base/http/failure'
import type { ImMessage } from '@/qv-base/utils/imRecords'
import { im } from '@/qv-base/utils/tim'
import { getCubeInfo } from './chatHeader'
import { announcedGroupName } from './messageList'
import { useMessages } from './useMessages'

const message = (time: number, status = 'success') =>
  ({ ID: `m${time}`, lastTime: time, status }) as ImMessage
/**
 * Messages run from oldest to newest, and an empty `next` says that nothing older exists.
 */
const page = (next: string, ...times: number[]) => ({
  code: 0,
  data: { messageList: times.map(time => message(time)), nextReqMessageID: next },
})
function start() {
  const chat = useMessages(() => ({ conversationType: 'C2C', to: 'a' }))
  vi.spyOn(im, 'setMessageRead').mockResolvedValue(undefined)
  // A message that was taken shows as its bare ID, any other with its status behind it.
  const shown = () =>
    chat.msgList.value.map(({ ID, status }) => ID + (status === 'success' ? '' : `:${status}`))
  return { chat, shown, pages: vi.spyOn(im, 'getMessageList') }
}

afterEach(() => {
  vi.restoreAllMocks()
  // Unsent messages are stored, so a failed m5 would turn up in the next test's history.
  storage.clear()
})

// An answer without a code counts as success, no answer at all as failure.
it.each([
  [{ code: 0 }, 'm5'],
  [{}, 'm5'],
  [{ code: -1 }, 'm5:fail'],
  [undefined, 'm5:fail'],
])(
  'settles its own entry on the answer %j, although history and news have moved it',
  async (answer, entry) => {
    const { chat, shown, pages } = start()
    let respond = (_: unknown) => {}
    vi.spyOn(im, 'sendMessage').mockReturnValue(new Promise(resolve => (respond = resolve)) as never)
    chat.add([message(2)])
    const sending = chat.sendMsg(message(5, 'unSend'), '')
    // m2 is already shown, so it is replaced where it stands and just m1 is put in front.
    pages.mockResolvedValueOnce(page('', 1, 2))
    await chat.getHistoryMsgs()
    chat.add([message(6)])
    expect(shown()).toEqual(['m1', 'm2', 'm5:unSend', 'm6'])
    respond(answer)
    await sending
    expect(shown()).toEqual(['m1', 'm2', entry, 'm6'])
  },
)

it('reads back over several pages what it missed while offline', async () => {
  const { chat, shown, pages } = start()
  chat.add([message(1), message(3, 'fail')])
  // The first page has nothing known, so reading goes on. The second has m1, which ends it
  // although a further page is offered. m3 never reached the service and can't serve as the mark;
  // sorting by time puts it between m2 and m4.
  pages.mockResolvedValueOnce(page('m4', 4, 5)).mockResolvedValueOnce(page('m1', 1, 2))
  await chat.catchUp()
  expect(shown()).toEqual(['m1', 'm2', 'm3:fail', 'm4', 'm5'])
})

it('takes a new group name from any tip that has one', () => {
  const tip = (groupName?: string) =>
    ({ type: 'TIMGroupTipElem', payload: { operationType: 6, newGroupProfile: { groupName } } }) as ImMessage
  // The last tip has no name and is skipped, so the one before it counts.
  expect(announcedGroupName([message(1), tip('新名'), tip()])).toBe('新名')
})

it('reads no further than the first page when the connection returns while that is loading', async () => {
  const { chat, shown, pages } = start()
  pages.mockResolvedValueOnce(page('m3', 3, 4)).mockResolvedValue(page('', 1, 2))
  // `getHistoryMsgs` sets its loading state before it first waits. `catchUp` sees that and asks
  // for nothing, so the page with m1 and m2 is never fetched.
  await Promise.all([chat.getHistoryMsgs(), chat.catchUp()])
  expect(shown()).toEqual(['m3', 'm4'])
})

it('counts the members of a group whose profile has no count', async () => {
  vi.spyOn(im, 'getGroupProfile').mockResolvedValue({ code: 0, data: { group: { name: 'g' } } } as never)
  // There are 100 members at offset 0 and 7 at the next one, so counting has to go on after the
  // first page to reach 107.
  vi.spyOn(im, 'getGroupMemberList').mockImplementation(async ({ offset }) => ({
    code: 0,
    data: { memberList: Array(offset ? 7 : 100).fill({}) },
  }))
  expect((await getCubeInfo({ conversationType: 'GROUP', to: 'g' })).memberCount).toBe(107)
})

it.each([
  [{ code: noSuchGroup }, true],
  [{ code: -1 }, false],
  [undefined, false],
])('offers no second try for a group that is gone: %j', async (answer, isGone) => {
  vi.spyOn(im, 'getGroupProfile').mockResolvedValue(answer as never)
  // Turns the rejection into a value. The 404 object for a missing group is a refusal, the Error
  // for other failures is not.
  const thrown = await getCubeInfo({ conversationType: 'GROUP', to: 'g' }).catch(error => error)
  expect(isRefusal(thrown)).toBe(isGone)
})

it.each([
  ['has failed', true, 'm5:fail', 'm5:fail'],
  ['is still being sent', false, 'm5:unSend', 'm5'],
])('shows a message that %s when the chat is opened again', async (_, isSettled, entry, later) => {
  const { chat, pages } = start()
  let respond = (_: unknown) => {}
  vi.spyOn(im, 'sendMessage').mockReturnValue(new Promise(resolve => (respond = resolve)) as never)
  const file = { path: '_doc/recordings/1.mp3', duration: 3000, size: 9 }
  const sending = chat.sendMsg(message(5, 'unSend'), '', file)
  if (isSettled) {
    respond({ code: -1 })
    await sending
  }

  const again = start()
  // Spying on a method again returns the same spy, so `pages` also feeds the second visit.
  pages.mockResolvedValueOnce(page('m6', 6, 7)).mockResolvedValueOnce(page('', 1, 2))
  await again.chat.getHistoryMsgs()
  // m5 is older than m6, the oldest message shown, so it waits for the page before it.
  expect(again.shown()).toEqual(['m6', 'm7'])
  await again.chat.getHistoryMsgs()
  expect(again.shown()).toEqual(['m1', 'm2', entry, 'm6', 'm7'])
  expect(again.chat.recordingOf(message(5))).toEqual(file)
  // A promise settles once, so this does nothing for the message that has failed. For the other it
  // completes the sending begun on the first visit, and the second visit has to follow.
  respond({ code: 0 })
  await sending
  expect(again.shown()).toEqual(['m1', 'm2', later, 'm6', 'm7'])
})

it('shows a message that could not be sent from the same chat, opened again above it', async () => {
  const { chat, shown, pages } = start()
  pages.mockResolvedValueOnce(page('m3', 3, 4))
  await chat.getHistoryMsgs()
  vi.spyOn(im, 'sendMessage').mockResolvedValue({ code: -1 } as never)
  await start().chat.sendMsg(message(5, 'unSend'), '')
  // With reads failing from here on, m5 can come only from the stored unsent messages, which
  // `catchUp` merges before it asks the service.
  pages.mockResolvedValue(undefined as never)
  await chat.catchUp()
  expect(shown()).toEqual(['m3', 'm4', 'm5:fail'])
})

it('finds a message in the history whose answer was lost, instead of sending it twice', async () => {
  const { chat, shown, pages } = start()
  vi.spyOn(im, 'sendMessage').mockResolvedValue({ code: -1 } as never)
  await chat.sendMsg(message(5000, 'unSend'), '')
  pages.mockResolvedValueOnce(undefined as never)
  // An unreadable history gives undefined, not false, since nothing is known about the message.
  expect(await chat.wasTaken(message(5000))).toBe(undefined)
  // The search goes back to 5000 - 600 = 4400. The first page begins at 6000, so a second one is
  // read, and that has the message.
  pages.mockResolvedValueOnce(page('m6000', 6000)).mockResolvedValueOnce(page('m1', 1, 5000))
  // The items are evaluated in order, so `shown` is read after `wasTaken` has replaced the failed
  // entry.
  expect([await chat.wasTaken(message(5000)), shown()]).toEqual([true, ['m5000']])
  expect(chat.recordingOf(message(5000))).toBe(undefined)
})
