/*
 * Mounts the whole customer page on a stubbed backend and records in which order the journey and
 * the record are requested or answered, once for a plain visit and once for a shared link. It then
 * checks that no request was sent twice.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { painted } from '@/platform/screen'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import DetailPage from './index.page.vue'

it.each([
  ['asks for the journey before the record has come', '', ['journey', 'record']],
  ['asks for the journey after the record that a shared link opens', '&linkToken=L', ['record', 'journey']],
])('%s, and for nothing twice', async (_, link, order) => {
  const steps: string[] = []
  // The answer about rights is held back until the record is ready, so nothing that waits for it
  // can run earlier.
  let answerRights!: (envelope: object) => void
  const rights = new Promise<object>(resolve => (answerRights = resolve))
  const backend = useBackend({
    'GET /panke/panke/sop/has-auth': () => rights,
    'GET /customer/customer/detail/7': async () => {
      // Two paints of delay give a journey request that does not depend on the record time to be
      // noted first.
      await painted()
      await painted()
      steps.push('record')
      answerRights({ data: true })
      return { data: { vorId: '7', cusName: '林晓' } }
    },
    'GET /customer/customer/detail/tracks': () => (steps.push('journey'), {}),
  })
  onTestFinished(backend.end)
  const { root } = mount(DetailPage, {}, `/qvapp-customer/detail/index?id=7${link}`)
  // Waits for the toolbar request as well, so that it is included when repeats are counted.
  await vi.waitFor(() => {
    expect(root.textContent).toContain('暂无沟通记录')
    expect(backend.paths()).toContain('GET /customer/cus-detail-toolbar-cfg/list')
  })
  expect(steps).toEqual(order)
  const paths = backend.paths()
  // Keeps each path that already occurred further up: a, b, a would leave a.
  expect(paths.filter((path, at) => paths.indexOf(path) !== at)).toEqual([])
})
