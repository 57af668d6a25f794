import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { usePageActions } from './usePageActions'

it('offers the first summary template for a new analysis when the summary tab was never opened', async () => {
  const content = [
    { id: '1', templateId: null, question: '旧总结' },
    { id: '2', templateId: 12, question: '接待总结' },
  ]
  const backend = useBackend({ 'GET /template-center/app/aide/v2/page': { data: { content } } })
  let detail: VoiceDetail
  let actions: ReturnType<typeof usePageActions>
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      detail.offer({ shownSummaries: () => null })
      actions = usePageActions(() => {})
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  Object.assign(detail!, { options: { sourceType: '1' }, audioIds: ['7'] })

  actions!.handleAction('reanalyze')
  expect(actions!.regenerate.visible).toBe(true)
  await vi.waitFor(() =>
    expect(actions.regenerate.templateData).toEqual([{ id: '12', templateName: '接待总结' }]),
  )
  app.unmount()
  backend.end()
})
