import { nextTick } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import ClawChangeOrgPopup from './ClawChangeOrgPopup.vue'

const path = 'GET /vorclaw/app/reports/get-managed-orgs'
const orgs = { data: [{ tenantId: 1, tenantName: '云栖', estates: [{ estateId: 2, estateName: '雅苑' }] }] }

const choicesIn = (root: HTMLElement) =>
  [...root.querySelectorAll('[role=checkbox]')].map(one => one.getAttribute('aria-checked'))

it('offers the choice that it was opened with, also while the tree loads again or fails to', async () => {
  const backend = useBackend({ [path]: orgs })
  onTestFinished(backend.end)
  const { root, view } = mount(ClawChangeOrgPopup)
  const choices = () => choicesIn(root)

  // The stored id is enough to tick project 2, and as that is the organisation's sole project, the
  // organisation counts as fully ticked too.
  view.show({ org: { projects: [{ id: 2 }] } })
  await expect.poll(choices).toEqual(['true', 'true'])

  let answer = () => {}
  // `answer` does nothing until the second request has arrived and set it, hence the wait for two
  // requests before it is called.
  backend.answers[path] = () => new Promise(done => (answer = () => done({ code: '500', msg: '繁忙' })))
  view.show()
  await nextTick()
  expect(choices()).toEqual([])
  await expect.poll(() => backend.requests.length).toBe(2)
  answer()
  // The failed reading falls back on the tree loaded before, but without the ticks of the earlier
  // opening, as this `show` was given no choice.
  await expect.poll(choices).toEqual(['false', 'false'])
})

it('keeps the ticks that were not confirmed when the tree is read again the next morning', async () => {
  const estates = ['雅苑', '云著', '江湾'].map((estateName, estateId) => ({ estateId, estateName }))
  const answer = (count: number) => ({ data: [{ ...orgs.data[0], estates: estates.slice(0, count) }] })
  const backend = useBackend({ [path]: answer(2) })
  onTestFinished(backend.end)
  const { root, tap, view } = mount(ClawChangeOrgPopup)
  view.show()
  await tap('云著')
  expect(choicesIn(root)).toEqual(['mixed', 'false', 'true'])

  // The longer answer must be in place before the day changes, since the change itself sets off
  // the new reading.
  backend.answers[path] = answer(3)
  beginNextDay()
  await expect.poll(() => choicesIn(root)).toEqual(['mixed', 'false', 'true', 'false'])
})

it('unfolds an organisation whose project is searched, as a tick takes all projects of a folded one', async () => {
  const backend = useBackend({ [path]: orgs })
  onTestFinished(backend.end)
  const { root, tap, view } = mount(ClawChangeOrgPopup)
  view.show()
  await tap('收起')
  // Folded, the organisation leaves one checkbox; the search has to bring back the second.
  expect(choicesIn(root)).toEqual(['false'])
  await typeInto(root.querySelector('input'), '雅苑')
  await expect.poll(() => choicesIn(root)).toEqual(['false', 'false'])
})
