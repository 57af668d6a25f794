import { nextTick } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ClawChangeOrgPopup from './ClawChangeOrgPopup.vue'

const path = 'GET /vorclaw/app/reports/get-managed-orgs'
const orgs = { data: [{ tenantId: 1, tenantName: '云栖', estates: [{ estateId: 2, estateName: '雅苑' }] }] }

it('offers the choice that it was opened with, also while the tree loads again or fails to', async () => {
  const backend = useBackend({ [path]: orgs })
  onTestFinished(backend.end)
  const { root, view } = mount(ClawChangeOrgPopup)
  const choices = () =>
    [...root.querySelectorAll('[role=checkbox]')].map(one => one.getAttribute('aria-checked'))

  view.show({ org: { projects: [{ id: 2 }] } })
  await expect.poll(choices).toEqual(['true', 'true'])

  let answer = () => {}
  backend.answers[path] = () => new Promise(done => (answer = () => done({ code: '500', msg: '繁忙' })))
  view.show()
  await nextTick()
  expect(choices()).toEqual([])
  await expect.poll(() => backend.requests.length).toBe(2)
  answer()
  await expect.poll(choices).toEqual(['false', 'false'])
})
