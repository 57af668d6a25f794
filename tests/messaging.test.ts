/*
 * Signs in one or two phones and chats through the visible controls, checking what each side
 * shows: rows, unread marks, drafts and the state of a message being sent. The phones talk through
 * the back end, so what one says is awaited on the other with time to spare. Connections are cut
 * in the middle of some chats to see that messages are neither lost nor doubled.
 */
import { expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * Needs an open conversation. The names are exact, because '发送' alone would also match the button
 * of a failed message.
 */
async function say({ top }: Phone, text: string) {
  await top.getByLabel('消息', { exact: true }).fill(text)
  await top.getByRole('button', { name: '发送', exact: true }).click()
}

it('lets two colleagues talk, and brings one what was said while they were offline', async () => {
  const [one, other] = await Promise.all([openPhone({ as: '13800000015' }), openPhone({ as: '13800000014' })])
  await one.visit('/pages/messageChat/index?type=C2C&chatId=im_9014')
  await other.visit('/pages/message/index')
  // A handle stays bound to this very element, whereas a locator would look for the first row anew
  // and not notice that it was replaced.
  const first = await other.top.locator('.message-cell').first().elementHandle()
  // The tags have to arrive as plain text, so the row is looked up with them written out.
  await say(one, '<b>钥匙</b>在你那里吗？')
  const row = other.top.locator('.message-cell', { hasText: '<b>钥匙</b>在你那里吗？' })
  await expect.poll(() => row.locator('.unread').textContent(), { timeout: 20_000 }).toBe('1')
  // Rows that a new message moves stay under the finger.
  expect(await first!.evaluate(({ isConnected }) => isConnected)).toBe(true)
  await row.click()
  await say(other, '在前台')
  await one.top.getByText('在前台').last().waitFor()

  await other.page.context().setOffline(true)
  await say(one, '我去拿')
  // The message must have left while the other phone is offline; otherwise it could arrive live
  // after the connection returns and prove nothing about catching up.
  await one.top.getByLabel('发送中').waitFor({ state: 'detached' })
  await other.page.context().setOffline(false)
  // The last three in order: a missing, doubled or misplaced message would change them.
  await expect
    .poll(async () => (await other.top.locator('.msg-text').allTextContents()).slice(-3), { timeout: 20_000 })
    .toEqual(['<b>钥匙</b>在你那里吗？', '在前台', '我去拿'])
  expect([...one.errors, ...other.errors]).toEqual([])
  await Promise.all([one.close(), other.close()])
})

it('marks the message tab on every other tab, until the last message has been read', async () => {
  const [reader, writer] = await Promise.all([
    openPhone({ as: '13800000015' }),
    openPhone({ as: '13800000014' }),
  ])
  const { page, top } = reader
  const dot = top.getByRole('button', { name: '消息' }).getByLabel('有新内容')
  // Waits for a row or for the note that there is none, as an unfinished list would count as
  // having no unread messages.
  const openChats = async () => {
    await reader.visit('/pages/message/index')
    await top.locator('.message-cell').or(top.getByText('暂无会话')).first().waitFor()
  }
  const unread = top.locator('.message-cell', { has: page.locator('.unread') }).first()
  // Opens the list, reads one unread conversation, then opens the list again, until no row is
  // marked. This gives the dot a known state to start from, whatever earlier tests have left.
  for (await openChats(); await unread.count(); await openChats()) {
    await unread.tap()
    await top.getByLabel('消息', { exact: true }).waitFor()
  }
  await reader.visit('/qvapp-customer/customer/index')
  await writer.visit('/pages/messageChat/index?type=C2C&chatId=im_9015')
  // No dot before the writer speaks, so that the one awaited next can only come from this message.
  await dot.waitFor({ state: 'detached' })
  await say(writer, '三点在样板间见')
  await dot.waitFor()
  await page.evaluate(() => {
    const p = { type: 'C2C', chatId: 'im_9014' }
    ;(window as any).phone.push({ path: '/pages/messageChat/index', p }, '新消息')
  })
  await page.getByText('新消息').tap()
  await top.getByText('三点在样板间见').last().waitFor()
  // Goes back to the customers, where the dot has to be gone although the message was opened from
  // a notification.
  await page.goBack()
  await dot.waitFor({ state: 'detached' })
  expect([...reader.errors, ...writer.errors]).toEqual([])
  await Promise.all([reader.close(), writer.close()])
})

it('creates a group, mentions a member, speaks, renames the group and leaves it', async () => {
  const phone = await openPhone({ as: 'director', permissions: ['microphone'] })
  const { page, top } = phone
  await phone.visit('/pages/message/index')
  await top.getByLabel('创建群聊').click()
  await top.getByPlaceholder('搜索成员').fill('乔安')
  await page.keyboard.press('Enter')
  await top.locator('.address-item .names').click()
  await top.getByRole('button', { name: '创建', exact: true }).click()
  await top.locator('.notice-line', { hasText: '顾衡创建了群聊' }).waitFor()

  // Typed as a key press, as a user would, to bring up the list of members.
  await top.getByLabel('消息', { exact: true }).pressSequentially('@')
  await top.locator('.address-item', { hasText: '乔安' }).click()
  await top.getByRole('button', { name: '发送', exact: true }).click()
  await top.locator('.msg-text mark', { hasText: '@乔安' }).waitFor()

  await top.getByRole('button', { name: '语音', exact: true }).click()
  await top.getByLabel('按住说话').hover()
  await page.mouse.down()
  // Holds the button until the counter shows at least two seconds, so that there is something to
  // send.
  await top.getByText(/[2-9]" 松开发送/).waitFor()
  await page.mouse.up()
  await top.getByLabel('播放语音').waitFor()
  await top.getByLabel('发送中').waitFor({ state: 'detached' })
  // The sending mark also goes when sending fails, so the failure is ruled out separately.
  expect(await top.getByLabel('发送失败').count()).toBe(0)

  await top.getByLabel('群设置').click()
  await top.getByRole('button', { name: '群名称' }).click()
  await top.getByRole('textbox').fill('一二三四五六七八九十')
  await top.getByRole('button', { name: '确定' }).click()
  // Ten characters were entered and nine are kept; without `exact` the full ten would match as
  // well.
  await top.locator('.value').getByText('一二三四五六七八九', { exact: true }).waitFor()
  await top.getByRole('button', { name: '退出群聊' }).click()
  await page.getByRole('button', { name: '退出', exact: true }).click()
  // The list must be there first, since the group is also absent from a list that hasn't loaded.
  await top.locator('.message-cell').first().waitFor()
  await top.locator('.message-cell', { hasText: '一二三' }).waitFor({ state: 'detached' })
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('loads history above the reader and keeps their place', async () => {
  const phone = await openPhone({ as: 'reception' })
  await phone.visit('/pages/messageChat/index?chatId=im_9001')
  const area = phone.top.locator('.message-list > div').first()
  // The first messages must be drawn before the height is taken, or they would pass for history.
  await phone.top.getByText('陈先生到前台了').waitFor()
  const height = () => area.evaluate(element => element.scrollHeight)
  const before = await height()
  await area.evaluate(element => element.scrollTo(0, 0))
  await expect.poll(height, { timeout: 20_000 }).toBeGreaterThan(before + 500)
  // Older messages above push the reader down by their height. A position still near 0 would mean
  // that the view had jumped to the oldest of them.
  await expect.poll(() => area.evaluate(element => element.scrollTop)).toBeGreaterThan(500)
  await phone.close()
})

it('keeps a half-written message for its conversation through a reload', async () => {
  const phone = await openPhone({ as: 'reception' })
  const entry = phone.top.getByLabel('消息', { exact: true })
  await phone.visit('/pages/messageChat/index?chatId=im_9001')
  await entry.fill('陈先生问的车位')
  await phone.visit('/pages/messageChat/index?chatId=im_9002')
  // The draft belongs to the first conversation and must not turn up in another.
  expect(await entry.inputValue()).toBe('')
  await phone.visit('/pages/messageChat/index?chatId=im_9001')
  expect(await entry.inputValue()).toBe('陈先生问的车位')
  await phone.close()
})

it('keeps a message that could not be sent until the user sends it again', async () => {
  const phone = await openPhone({ as: 'reception' })
  const chat = '/pages/messageChat/index?chatId=im_9001'
  // A second run on the same back end must not find the first one's message.
  const text = `样板间的钥匙还了 ${Date.now() % 100_000}`
  const failed = phone.top.getByRole('button', { name: '发送失败，点击重新发送' })
  await phone.visit(chat)
  await phone.top.getByText('陈先生到前台了').waitFor()
  await phone.page.context().setOffline(true)
  await say(phone, text)
  await failed.waitFor()
  await phone.page.context().setOffline(false)

  // Leaves the conversation and comes back, so the failed message has to have been kept outside
  // the page.
  await phone.visit('/pages/message/index')
  await phone.visit(chat)
  await failed.tap()
  await failed.waitFor({ state: 'detached' })
  await phone.top.getByLabel('发送中').waitFor({ state: 'detached' })
  // Opened afresh once more, it must show the message exactly once: neither lost nor kept beside
  // the sent one.
  await phone.visit(chat)
  await phone.top.getByText(text).waitFor()
  expect(await phone.top.getByText(text).count()).toBe(1)
  expect(await failed.count()).toBe(0)
  await phone.close()
})
