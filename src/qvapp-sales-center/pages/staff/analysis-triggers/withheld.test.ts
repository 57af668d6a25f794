/*
 * Mounts the trigger list against a fake backend and checks how it pages through records the user
 * may not see. The first test needs a second request to show anything; the second holds the first
 * answer back until the page is gone and counts the requests.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Triggers from './index.page.vue'

const window = { period: 'ALL', startTime: 'a', endTime: 'b', cutoffTime: 'b' }
const none = {
  ...window,
  returnedCount: 0,
  accessDeniedCount: 0,
  sourceUnavailableCount: 0,
  fieldUnavailableCount: 0,
}
/**
 * All 20 candidates are denied, so the page has no items, yet hasMore and a cursor say that the
 * list goes on.
 */
const withheld = {
  ...none,
  candidateCount: 20,
  accessDeniedCount: 20,
  items: [],
  pageStatus: 'PARTIAL',
  hasMore: true,
  nextCursor: 'n',
}
const triggers = 'GET /staff/app/sales-center/staff/5/detail/triggers'

it('loads on after a page whose records are all withheld, and joins a day and a time that come apart', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const reference = { triggerId: 't1', visitId: 7 }
  const record = {
    ...reference,
    evidenceRef: { ...reference, kind: 'AI_VOICE_TRIGGER' },
    authorizationStatus: 'AUTHORIZED',
    hitCount: 1,
    customerName: '许诺',
    visitDate: '2020-03-05',
    visitTime: '10:30:00',
  }
  const last = {
    ...none,
    items: [record],
    candidateCount: 1,
    returnedCount: 1,
    pageStatus: 'READY',
    hasMore: false,
  }
  // Only a request that carries a cursor gets the visible record, so the name can't appear unless
  // the page loads on by itself.
  backend.answers[triggers] = ({ data }) => ({
    data: data.cursor ? last : withheld,
  })
  const { root } = mount(Triggers, {}, '?targetUserId=5&period=ALL')
  await expect.poll(() => root.textContent, { message: backend.paths().join() }).toContain('许诺')
  expect(root.textContent).toContain('2020/03/05 10:30')
})

it('asks for no more once the page is closed', async () => {
  // Replaced by the handler once the request arrives, which lets the test choose the moment of the
  // answer.
  let answer = () => {}
  const backend = useBackend({
    [triggers]: () => new Promise(done => (answer = () => done({ data: withheld }))),
  })
  onTestFinished(backend.end)
  const { unmount } = mount(Triggers, {}, '?targetUserId=5&period=ALL')
  const asked = () => backend.paths().filter(path => path.startsWith(triggers)).length
  await expect.poll(asked).toBe(1)
  unmount()
  answer()
  // One timer turn lets the promise callbacks of the late answer run, so a follow-up request would
  // show in the count.
  await new Promise(done => setTimeout(done))
  expect(asked()).toBe(1)
})
