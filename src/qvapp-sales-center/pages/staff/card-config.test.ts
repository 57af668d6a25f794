/*
 * Drives the card settings page by tapping labels and reads the outcome from the request it posts.
 * The table covers which metric codes are saved and in what order; the last test covers the
 * message to another page when the save is answered after the page has closed.
 */
import { expect, it, onTestFinished } from 'vitest'
import { usePageAnswer } from '@/composables/usePageAnswer'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import CardConfig from './card-config.page.vue'

// Each row holds the taps and the codes expected in the saved request, starting from deals and
// retired. In the last row deals is tapped off, visits on and deals on again, and deals still
// comes first, so neither the order of taps nor that of the options decides.
it.each([
  ['that is no longer offered stays until it is tapped', ['到访量'], ['deals', 'retired', 'visits']],
  ['that is no longer offered goes when it is tapped', ['到访量', '已停用指标'], ['deals', 'visits']],
  ['comes back to its place', ['成交量', '到访量', '成交量'], ['deals', 'retired', 'visits']],
])('a metric %s', async (_, taps, codes) => {
  const path = '/staff/app/sales-center/staff/5/card-config'
  const options = [
    { code: 'visits', label: '到访量' },
    { code: 'deals', label: '成交量' },
  ]
  const backend = useBackend({ [`GET ${path}`]: { data: { options, metricCodes: ['deals', 'retired'] } } })
  onTestFinished(backend.end)
  const { tap } = mount(CardConfig, {}, '?targetUserId=5')
  for (const name of [...taps, '保存']) await tap(name)
  await expect
    .poll(() => backend.requests.find(({ method }) => method === 'POST')?.data)
    .toEqual({ metricCodes: codes })
})

it('tells the list whose card has changed although the user has left before the answer', async () => {
  const path = '/staff/app/sales-center/staff/5/card-config'
  let answer = () => {}
  const backend = useBackend({
    [`GET ${path}`]: { data: { metricCodes: ['a'] } },
    [`POST ${path}`]: () => new Promise(done => (answer = () => done({}))),
  })
  onTestFinished(backend.end)
  const heard: string[] = []
  // The listener is mounted apart from the settings page, so it is still there after that page
  // unmounts.
  mountSetup(() => usePageAnswer<string>('staffCardConfigSaved', id => heard.push(id), 'returnEventKey'))
  const { tap, unmount } = mount(CardConfig, {}, '?targetUserId=5&returnEventKey=staffCardConfigSaved:0')
  await tap('保存')
  await expect.poll(() => backend.paths()).toContain(`POST ${path}`)
  // Unmounting before the answer is the point here: the message must not depend on the page being
  // alive.
  unmount()
  answer()
  await expect.poll(() => heard).toEqual(['5'])
})
