/*
 * Checks that saving the visits bound to a recording loses none of them, even where the page's
 * list doesn't show them at first. Each test gets a phone of its own, waits for the ticks, and
 * compares the back end's `visitIds` with what was there before.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { openPhone, type Phone } from '../phone'
import { readRecord } from './forms'

let phone: Phone
beforeEach(async () => void (phone = await openPhone({ as: 'consultant' })))
afterEach(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

const ticked = () => phone.top.getByRole('checkbox', { checked: true })
const boundVisits = async (id: string): Promise<string[]> =>
  (await readRecord(phone, `/ai-voice/app/audio/detail?id=${id}`)).visitIds
async function save() {
  const button = phone.top.getByRole('button', { name: '绑定选中' })
  // The button's removal marks the end of the save. A read before that could still give the old
  // visits.
  await button.tap()
  await button.waitFor({ state: 'detached' })
}

/** The list of visits leaves out the first one, and has the second on a later page. */
it.each([
  ['a special visit', '795000021', 1],
  ['a visit of weeks before', '795000022', 1],
  ['two visits', '701900081', 2],
])('a recording of %s keeps what nobody touches', async (_, id, count) => {
  await phone.visit(`/pages/bind/index?audioId=${id}`)
  // The ticks come with the loaded page, so saving before they are there would test an unfinished
  // form.
  await expect.poll(() => ticked().count()).toBe(count)
  const before = await boundVisits(id)
  await save()
  expect(await boundVisits(id)).toEqual(before)
})

it('a recording of a special visit can be given to another one', async () => {
  const id = '795000021'
  await phone.visit(`/pages/bind/index?audioId=${id}`)
  await expect.poll(() => ticked().count()).toBe(1)
  const [before] = await boundVisits(id)
  await ticked().tap()
  await phone.top.getByRole('checkbox').last().tap()
  await save()
  // Exactly one id that isn't the old one: the new visit replaces the former instead of joining
  // it.
  expect(await boundVisits(id)).toEqual([expect.not.stringMatching(before)])
})
