/*
 * Checks when the edit page announces a new customer to the list: at once if the page has been
 * left, or after the way back if it is still on top. Both the save's answer and the navigation are
 * held open, so the tests can look in between.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import ClienteleEdit from './index.page.vue'

/**
 * Mock factories run before the module's own constants exist, so the state they share has to be
 * hoisted too.
 */
const moves = vi.hoisted(() => ({ isOnTop: false, arrive: undefined as (() => void) | undefined }))
vi.mock('@/composables/goBackOrHome', () => ({
  useIsOnTop: () => () => moves.isOnTop,
  goBackOrHome: () => new Promise<void>(done => (moves.arrive = done)),
}))

async function save() {
  let answer = () => {}
  const sent = answerWith({
    '/get-cus-detail': { form: [{ data: [{ fieldFormat: 1, colName: 'name', fieldValue: '周宁' }] }] },
    '/save-cus': () => new Promise<void>(done => (answer = done)),
  })
  const heard: unknown[] = []
  onTestFinished(events.on('clienteleEditJump', change => heard.push(change)))
  const { tap, unmount } = mount(ClienteleEdit, {}, '?type=add')
  await tap('保存')
  // `answer` is replaced when the request arrives. Returning earlier would hand out the empty
  // function, and the save would never end.
  await expect.poll(() => sent('/save-cus')).toHaveLength(1)
  return { answer, heard, unmount }
}

it('tells the list about a customer whose page was left before the save ended', async () => {
  const { answer, heard, unmount } = await save()
  unmount()
  answer()
  await expect.poll(() => heard).toEqual([{ current: 1, customType: 3 }])
})

it('tells the list about a new customer once it is on show, so that it scrolls to the top', async () => {
  moves.isOnTop = true
  const { answer, heard } = await save()
  answer()
  await vi.waitFor(() => expect(moves.arrive).toBeTruthy())
  // The way back has begun but not ended, so the list must not have heard anything yet.
  expect(heard).toEqual([])
  moves.arrive!()
  await expect.poll(() => heard).toEqual([{ current: 1, customType: 3 }])
})
