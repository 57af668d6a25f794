/** A manager follows a reception while it runs. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
// Errors are checked once for both tests, after the last of them.
afterAll(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

/**
 * Returns a promise for the request of a piece of sound. It must be called before the action that
 * starts playing, as it does not see earlier requests.
 */
const sound = (name: string) => phone.page.waitForRequest(request => request.url().includes(`/piece/${name}`))
const step = (theme: string) => phone.top.locator('li[id^=step]', { hasText: theme })
const back = () => phone.top.getByRole('button', { name: '返回' })

it('plays a chosen step on the recording page beneath, and is asked about the reminder on the way out', async () => {
  const { top } = phone
  await phone.visit('/pages/ai-receptionist/index')
  await top.locator('article').first().getByRole('button').click()
  await top.getByText('查看全部').click()
  // Steps lie in the hour in which they began: only the newest hour is open.
  await top.getByRole('button', { expanded: true }).waitFor()
  const closed = top.getByRole('button', { expanded: false })
  // An opened hour no longer matches the locator, so first() is the next closed one in each round,
  // and the loop ends when none is left.
  while (await closed.count()) await closed.first().click()
  // The step is chosen on the list, but the sound must belong to the piece in which it lies.
  const heard = sound('first-visit-6')
  await step('小区与交通').click()
  await heard
  await top.getByRole('button', { name: '暂停' }).waitFor()
  await back().click()
  // The recording page plays on.
  await top.getByRole('heading', { name: /的接待$/ }).waitFor()
  await top.getByRole('button', { name: '暂停' }).waitFor()

  await back().click()
  const question = top.getByRole('dialog')
  await question.getByText('提醒是否准确？').waitFor()
  await question.getByRole('button', { name: '准确', exact: true }).click()
  await top.getByText('历史预警记录').waitFor()
})

it('plays by itself where no recording page lies beneath', async () => {
  // Playing starts while the page loads, because the route asks for it with playStatus=true.
  // Waiting after the visit would be too late.
  const heard = sound('first-visit-6')
  await phone.visit(
    '/pages/voice-detail/record-list?id=601000021&virtualId=801000021&sourceType=4&audioId=430100002102&playStatus=true&rate=1',
  )
  await heard
  // The button to pause is there only while the sound plays, so finding it proves the start, and
  // the button to play proves the stop.
  await phone.top.getByRole('button', { name: '暂停' }).click()
  await phone.top.getByRole('button', { name: '播放', exact: true }).waitFor()
})
