import { expect, it, onTestFinished } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import CodeToCheckIn from './index.page.vue'

const lose = () => {
  throw { code: '-88' }
}
it.each([
  ['sign-in', { sign: lose }, '已签到'],
  ['new state', { load: lose }, '加载失败'],
])(
  'never calls a consultant absent who has signed in, when the answer with the %s is lost',
  async (_, lost, shown) => {
    const { sign, load }: { sign?(): void; load?(): void } = lost
    let signStatus = false
    answerWith({
      '/sale-sign-detail': () => {
        // Loading fails only after the sign-in, since the first load must succeed for the scan
        // button to appear.
        if (signStatus) load?.()
        return { saleName: '林晓', signStatus }
      },
      '/get-common': { estateId: '1' },
      '/sale-sign': () => {
        // Set before the answer is lost, so the server already counts the consultant as signed in.
        signStatus = true
        sign?.()
      },
    })
    onTestFinished(standIn('scan', { scanCode: async () => 'code' }))
    const { root, tap } = mount(CodeToCheckIn)
    await tap('扫码签到')
    await expect.poll(() => root.textContent).toContain(shown)
    expect(root.textContent).not.toMatch(/扫码签到|未签到/)
  },
)
