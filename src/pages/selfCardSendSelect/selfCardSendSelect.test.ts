import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import SelfCardSendSelect from './selfCardSendSelect.page.vue'

it.each([
  ['opens the chat app', 'still there', false, 1],
  ['leaves the chat app closed', 'gone', true, 0],
])('%s when the user is %s at the end of a slow sending', async (_, __, isGone, shares) => {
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
  await new Promise(done => setTimeout(done))
  expect(share).toHaveBeenCalledTimes(shares)
})
