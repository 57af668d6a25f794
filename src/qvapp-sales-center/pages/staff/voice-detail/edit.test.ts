import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import VoiceDetail from './index.page.vue'

it('shows an edited text also when the session can not be read again', async () => {
  const analysis = { analysisStatus: 'SUCCESS', analysisVersion: 1, summary: '旧总结' }
  let reads = 0
  const backend = useBackend()
  const session = { sessionType: 'MANUAL', analysis }
  const path = '/staff/app/sales-center/staff/5/detail/voice-sessions/7'
  backend.answers[`GET ${path}`] = () => (reads++ ? { code: '500', msg: '服务繁忙' } : { data: session })
  onTestFinished(backend.end)
  const { root, tap } = mount(VoiceDetail, {}, '?targetUserId=5&sessionId=7')
  await expect.poll(() => root.textContent).toContain('旧总结')

  await tap('编辑盘销总结')
  await expect.poll(() => root.querySelector('textarea')?.value).toBe('旧总结')
  await typeInto(root.querySelector('textarea'), '新总结')
  await tap('保存')
  await expect.poll(() => backend.toasts).toContain('编辑成功')
  await expect.poll(() => root.textContent).toContain('新总结')
})
