import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { uploadChatAttachment } from './clawUpload'

it('gives an attachment the time that its size needs on a weak network', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const answer = {
    status: 200,
    data: JSON.stringify({ code: 0, data: { id: '8' } }),
    header: {},
    cookies: [],
  }
  const upload = () => new Promise(resolve => setTimeout(resolve, 2_000_000 / 15, answer))
  onTestFinished(standIn('http', { upload }))
  const sent = uploadChatAttachment({ path: '_temp/plan.pdf', name: 'plan.pdf', size: 2_000_000 }, '1')
  const [attachment] = await Promise.all([sent, vi.runAllTimersAsync()])
  expect(attachment).toMatchObject({ id: '8', name: 'plan.pdf' })
})
