/*
 * Covers a deletion whose answer gets lost, so that the page can't know whether the visit still
 * exists. The first tap fails in both cases; the second must leave the page, with a further DELETE
 * only if the detail request still finds the visit.
 */
import { expect, it, onTestFinished } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Matching from './index.page.vue'

const remove = 'DELETE /vazaviv-crm/crm/visit/v1/del-visit-by-id'

it.each([
  ['goes back when it is gone', null, 1],
  ['tries again when it is still there', { visitId: '5' }, 2],
])('after a deletion without an answer, %s', async (_, visit, times) => {
  const backend = useBackend({
    [remove]: new Error('lost'),
    'GET /vazaviv-crm/crm/visit/v1/detail': { data: visit },
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  let isLeft = false
  onTestFinished(standIn('pages', { goBack: async () => ({ ok: (isLeft = true) }) }))
  const { tap } = mount(Matching, {}, '?pageSource=zzdj&phone=13900000001&visitId=5&phoneCorrect=ALL')
  const removals = () => backend.paths().filter(path => path.startsWith('DELETE')).length
  await tap('删除')
  await expect.poll(removals).toBe(1)
  // For a visit that is gone, a second DELETE would be refused with '400'; the count of one shows
  // that none is sent.
  backend.answers[remove] = { code: visit ? '0' : '400', msg: '接访单不存在' }
  await tap('删除')
  await expect.poll(() => isLeft).toBe(true)
  expect(removals()).toBe(times)
})
