/*
 * Checks that the shared settings keep step with the server when saves fail, overlap or cross a
 * load. A change shows at once, falls back to the last stored state on failure, and makes an
 * earlier load worthless. The tests steer this by replacing the backend's answers between calls.
 */
import { nextTick } from 'vue'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useShareConfig } from './useShareConfig'

const config = '/customer/customer-collaborate/config'
let backend: ReturnType<typeof useBackend>
beforeEach(() => (backend = useBackend()))
afterEach(() => backend.end())

it('a link stays what it was when the change was not saved', async () => {
  backend.answers[`GET ${config}`] = { data: { id: '37', linkSwitch: 1, linkVisibility: 0, linkExpire: 7 } }
  const { shareConfig, load, save } = useShareConfig(() => ({ sourceId: '1', vorId: '1' }))
  expect([await load(), shareConfig.value.linkSwitch]).toEqual([undefined, true])
  backend.answers[`POST ${config}`] = { code: '500' }
  expect([await save({ linkSwitch: false }), shareConfig.value.linkSwitch]).toEqual([false, true])
  // The second change builds on the first, unsaved one. When the first fails, a newer state is
  // already shown and is left alone; when the second fails, the stored state returns, with the
  // switch on and 7 days.
  await Promise.all([save({ linkSwitch: false }), save({ linkExpire: 30 })])
  expect(shareConfig.value).toMatchObject({ linkSwitch: true, linkExpire: 7 })
  backend.answers[`POST ${config}`] = {}
  expect([await save({ linkSwitch: false }), shareConfig.value.linkSwitch]).toEqual([true, false])
  // Expiry 7 shows that the refused 30 is not carried into a later save.
  expect(backend.requests.at(-1)!.data).toEqual({ id: '37', linkSwitch: 0, linkVisibility: 0, linkExpire: 7 })
})

it('a link that was just switched on stays on when the record was asked for before', async () => {
  backend.answers[`GET ${config}`] = { data: { id: '37', linkSwitch: 0 } }
  const { shareConfig, load, save } = useShareConfig(() => ({ sourceId: '1', vorId: '1' }))
  await load()
  let answer = (_: object) => {}
  backend.answers[`GET ${config}`] = () => new Promise(resolve => (answer = resolve))
  // This load begins before the save, which makes it outdated. Its late answer, switch 0, is
  // dropped, and it still resolves without an error.
  const loaded = load()
  await save({ linkSwitch: true })
  answer({ data: { id: '37', linkSwitch: 0 } })
  expect([await loaded, shareConfig.value.linkSwitch]).toEqual([undefined, true])
})

it('sends quick changes in turn, and makes a link only with what they say', async () => {
  backend.answers[`GET ${config}`] = { data: { id: '37', linkSwitch: 1, linkVisibility: 0, linkExpire: 7 } }
  const { load, save, createLink } = useShareConfig(() => ({ sourceId: '1', vorId: '1' }))
  await load()
  let answer = () => {}
  backend.answers[`POST ${config}`] = () => new Promise(done => (answer = () => done({})))
  const first = save({ linkVisibility: 1 })
  backend.answers[`POST ${config}`] = {}
  const last = save({ linkExpire: 30 })
  const link = createLink()
  await nextTick()
  // Only the load and the first save have gone out; the second save and the link wait their turn.
  expect(backend.requests).toHaveLength(2)
  answer()
  await Promise.all([first, last, link])
  expect(backend.requests.slice(2).map(({ path }) => path.split('/').at(-1))).toEqual(['config', 'link'])
  // A save sends all settings, so the second one carries the first one's visibility 1 along with
  // its own 30 days.
  expect(backend.requests[2].data).toMatchObject({ linkVisibility: 1, linkExpire: 30 })
})

// The string '0' is truthy in JavaScript, so it needs its own check to count as off.
it.each([
  [1, true],
  ['1', true],
  [0, false],
  ['0', false],
  [undefined, false],
])('a switch answered as %j is %s', async (linkSwitch, isOn) => {
  backend.answers[`GET ${config}`] = { data: { id: '37', linkSwitch } }
  const { shareConfig, load } = useShareConfig(() => ({ sourceId: '1', vorId: '1' }))
  await load()
  expect(shareConfig.value.linkSwitch).toBe(isOn)
})
