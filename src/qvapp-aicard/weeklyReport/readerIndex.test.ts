import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setLoginInfoSync } from '@/qv-base/utils/store'
import ReaderIndex from './readerIndex.page.vue'

it('shows that the report was pushed although the push got no answer', async () => {
  setLoginInfoSync({ userinfo: { id: '1' } } as never)
  const head = { estateName: '云栖', operateIfPush: false }
  const backend = useBackend({
    'GET /ai-voice/out/report/base-info': () => ({ data: { ...head } }),
    'GET /ai-voice/out/report/interpret': { data: [{ reportType: 1, remark: '来访增加', userId: '1' }] },
    'POST /ai-voice/app/report/push'() {
      head.operateIfPush = true
      return new Error('lost')
    },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(ReaderIndex, {}, '/qvapp-aicard/weeklyReport/readerIndex?reportId=7')
  await vi.waitFor(() => expect(root.textContent).toContain('未推送'))
  await tap('推送')
  await tap('立即推送')
  await vi.waitFor(() => expect(root.textContent).toContain('已推送'))
})
