import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useCheckEnding } from './useCheckEnding'
import { useEffectCheck } from './useEffectCheck'
import { useValidateRun } from './useValidateRun'

it.each([
  ['is not sent again when it is listed', 'customer-summary', 1],
  ['is sent again when the listed one is for another scene', 'follow-summary', 2],
])('a new template whose publication got no answer %s', async (_, sceneCode, times) => {
  const api = '/template-center/api/template'
  const stored = { templateName: '预算', content: '', llm: '总结客户的预算' }
  const backend = useBackend({ [`POST ${api}/custom/publish`]: new Error('lost') })
  onTestFinished(backend.end)
  const { result } = mountSetup(() => {
    const run = useValidateRun()
    const check = useEffectCheck(run)
    return { check, ...useCheckEnding(check, run) }
  })
  result.check.cachedDraft = {
    savePayload: { templateId: '', ...stored, level2Type: 'customer-summary' } as never,
    publishMeta: { isEdit: false, isCustom: true },
  }
  expect(await result.publishTemplate()).toBe(false)

  const customTemplateList = [
    { id: '7', templateName: '疑虑' },
    { id: '8', templateName: '预算' },
  ]
  backend.answers[`GET ${api}/list`] = { data: { customTemplateList } }
  backend.answers[`GET ${api}/custom/detail`] = { data: { ...stored, sceneCode } }
  delete backend.answers[`POST ${api}/custom/publish`]
  void result.publishTemplate()
  await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe('发布成功'))
  expect(backend.requests.filter(({ path }) => path.endsWith('/publish'))).toHaveLength(times)
})
