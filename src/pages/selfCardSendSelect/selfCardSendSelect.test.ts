/*
 * Mounts the sending page against a fake backend and drives it as a user would, through its
 * button, its first switch and a saved-settings event. The tests cover three moments of a sending:
 * the page is left while the request is open, the request gets no answer, and added files are
 * waiting to be stored. The backend records its requests, and the tests wait on that record before
 * they take the next step.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { pageForm } from '@/composables/forms'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { appEvents } from '@/qv-base/utils/globalData'
import { aiCloneDraftOf } from './aiCloneDraft'
import SelfCardSendSelect from './selfCardSendSelect.page.vue'
import { emptySections, takeFiles } from './sendMaterials'

it.each([
  ['opens the chat app', 'still there', false, 1],
  ['leaves the chat app closed', 'gone', true, 0],
])('%s when the user is %s at the end of a slow sending', async (_, __, isGone, shares) => {
  // Does nothing until the share-records route runs and puts its resolver here, so the test must
  // see the request before it calls this.
  let answer = () => {}
  const backend = useBackend({
    'GET /card/api/cards/1/send-config': { data: { showProjectMaterial: false, showAiAssistant: false } },
    'POST /card/api/cards/1/share-records': () =>
      new Promise(done => (answer = () => done({ data: { shareToken: 't' } }))),
  })
  onTestFinished(backend.end)
  const share = vi.fn(async () => {})
  onTestFinished(standIn('share', { share }))
  const { tap, unmount } = mount(SelfCardSendSelect, {}, '/card?cardId=1')
  await tap('发送到微信')
  await expect.poll(() => backend.paths().at(-1)).toContain('share-records')
  if (isGone) unmount()
  answer()
  // Lets the steps that follow the answer run first. Without this turn, the expected count of 0
  // would pass even if a share were about to start.
  await new Promise(done => setTimeout(done))
  expect(share).toHaveBeenCalledTimes(shares)
})

it('sends what was chosen again when the first sending got no answer', async () => {
  const path = 'POST /card/api/cards/1/share-records'
  const backend = useBackend({
    'GET /card/api/cards/1/send-config': { data: { showProjectMaterial: false, showAiAssistant: false } },
    [path]: new Error('request:fail'),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(SelfCardSendSelect, {}, '/card?cardId=1')
  await vi.waitFor(() => expect(root.querySelector('[role=switch]')).toBeTruthy())
  root.querySelector<HTMLElement>('[role=switch]')!.click()
  for (const times of [1, 2]) {
    await tap('发送到微信')
    await vi.waitFor(() => expect(backend.paths().filter(sent => sent === path)).toHaveLength(times))
    // The wait above only shows that the request went out. This turn lets its failure settle, so
    // the second tap doesn't meet a sending that is still busy.
    await new Promise(done => setTimeout(done))
  }
  const sent = backend.requests.filter(request => request.path.endsWith('share-records'))
  expect(sent.map(({ data }) => data.showPersonalInfo)).toEqual([false, false])
})

it('asks before files that were added are lost, until a sending has stored them', async () => {
  const backend = useBackend({
    'GET /card/api/cards/1/send-config': { data: { showProjectMaterial: false, showAiAssistant: false } },
  })
  onTestFinished(backend.end)
  const { root, page, tap } = mount(SelfCardSendSelect, {}, '/card?cardId=1')
  await vi.waitFor(() => expect(root.querySelector('[role=switch]')).toBeTruthy())
  const wouldAsk = () => pageForm(page.entry.id)!.wouldAsk()
  // With bizType 1 the file lands in the section `local`, unticked, as nothing in the empty
  // sections matches it.
  const aiMaterialsSections = takeFiles(emptySections(), [{ fileId: '7', fileName: '户型.pdf', bizType: 1 }])
  expect(wouldAsk()).toBe(false)
  // Plays the part of the settings page, which hands its sections back through this event.
  events.emit(appEvents.selfCardSendAiConfigSaved, {
    ...aiCloneDraftOf('', '1', false, aiMaterialsSections),
    allowProjectMaterial: false,
  })
  expect(wouldAsk()).toBe(true)
  await tap('发送到微信')
  await vi.waitFor(() => expect(wouldAsk()).toBe(false))
})
