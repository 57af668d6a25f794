/*
 * Mounts the card page against a scripted backend and reads the text that the user would see. The
 * page has to follow a save made elsewhere, recover after a retry, keep its other sections when
 * one request fails, and dial only complete numbers. Each test registers the end of its backend
 * before mounting, so that it is ended after a failed expectation too. Loading is asynchronous, so
 * expectations on the page go through `vi.waitFor`.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { saveBusinessCard } from './cardApi'
import SelfCard from './selfCard.page.vue'

it('shows a card that is saved after the user has left the form', async () => {
  let name = '许诺'
  // The basic information is answered by a function, so a request after the save reads the changed
  // `name`.
  const backend = useBackend({
    'GET /card/api/cards/mine': { data: { cardId: '1' } },
    'GET /card/api/cards/1/basic': () => ({ data: { name } }),
  })
  onTestFinished(backend.end)
  const { root } = mount(SelfCard)
  // The old name must be on screen first. Otherwise the first load could already bring the new
  // one, and the test would pass without any reload.
  await vi.waitFor(() => expect(root.textContent).toContain('许诺'))
  name = '许一诺'
  await saveBusinessCard({ cardId: '1' })
  await vi.waitFor(() => expect(root.textContent).toContain('许一诺'))
})

it('shows the name after a retry', async () => {
  const basicInfo = { data: { name: '许诺' } }
  const backend = useBackend({
    'GET /card/api/cards/mine': { code: '500', msg: '服务繁忙' },
    'GET /card/api/cards/1/basic': basicInfo,
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(SelfCard)
  await vi.waitFor(() => expect(root.textContent).toContain('服务繁忙'))
  backend.answers['GET /card/api/cards/mine'] = { data: { cardId: '1' } }
  await tap('重新加载')
  await vi.waitFor(() => expect(root.textContent).toContain('许诺'))
})

it('shows the visitors and the way to the form while the basic information fails', async () => {
  const backend = useBackend({
    'GET /card/api/cards/mine': { data: { cardId: '1' } },
    'GET /card/api/cards/1/basic': { code: '500', msg: '服务繁忙' },
    'GET /card/api/cards/1/visits/page': { data: { content: [{ id: 1, visitorName: '林晓' }] } },
  })
  onTestFinished(backend.end)
  const { root } = mount(SelfCard)
  // The pattern also fixes the order of error, visitor and form button; its `s` flag lets `.`
  // match line breaks.
  await vi.waitFor(() => expect(root.textContent).toMatch(/服务繁忙.*林晓.*编辑名片/s))
})

it('calls only visitors whose whole number is known', async () => {
  // The masked number, the one with 17 digits and the one with 8 digits and no country code are
  // refused, which makes the three toasts. The other two are dialled, the last without its spaces.
  const mobiles = ['138****6620', '20000001766720331', '66123456', '13812346620', '+852 6612 3456']
  const visitors = mobiles.map(visitorMobile => ({ visitorMobile }))
  const backend = useBackend({
    'GET /card/api/cards/mine': { data: { cardId: '1' } },
    'GET /card/api/cards/1/visits/page': { data: { content: visitors } },
  })
  onTestFinished(backend.end)
  const dial = vi.fn()
  onTestFinished(standIn('apps', { dial }))
  const { tap } = mount(SelfCard)
  for (const at of mobiles.keys()) await tap('去跟进', at)
  await vi.waitFor(() => expect(dial.mock.calls).toEqual([['13812346620'], ['+85266123456']]))
  expect(backend.toasts).toHaveLength(3)
})
