/*
 * Mounts a bare app that provides the detail context and calls `usePageActions` in the same setup,
 * then drives the returned actions and reads their reactive state. The backend answers one route,
 * the summary page, and records its requests. A test has to call `open` first, because the cleanup
 * uses what that sets.
 */
import { createApp } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { usePageActions } from './usePageActions'

/**
 * The first entry has no template, so the search passes it and takes 12, which arrives as the
 * string '12'.
 */
const content = [
  { id: '1', templateId: null, question: '旧总结' },
  { id: '2', templateId: 12, question: '接待总结' },
]
let backend: ReturnType<typeof useBackend>
let end: () => void
afterEach(() => {
  end()
  backend.end()
})

function open(options = {}) {
  backend = useBackend({ 'GET /template-center/app/aide/v2/page': { data: { content } } })
  let detail: VoiceDetail
  let actions: ReturnType<typeof usePageActions>
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      // With no summary view, `prefillTemplates` has to ask the backend.
      detail.offer({ shownSummaries: () => null })
      actions = usePageActions(() => {})
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  end = () => app.unmount()
  Object.assign(detail!, { options: { sourceType: '1', ...options }, audioIds: ['7'] })
  return actions!
}

it('offers the first summary template for a new analysis when the summary tab was never opened', async () => {
  const actions = open()
  actions.handleAction('reanalyze')
  expect(actions.regenerate.visible).toBe(true)
  await vi.waitFor(() =>
    expect(actions.regenerate.templateData).toEqual([{ id: '12', templateName: '接待总结' }]),
  )
})

it('offers no binding for a recording that has a customer without a visit', () => {
  const actions = open({ hasCustomer: '1' })
  actions.handleAction('bind')
  expect(actions.showDeletePopup.value).toBe(false)
})

it('fills in no template when binding a customer is declined', async () => {
  const actions = open()
  actions.handleAction('bind')
  actions.onDeletePopupChange({ buttonType: 'left' })
  // One timer turn lets a request started by the answer be recorded before the list is checked.
  await new Promise(done => setTimeout(done))
  expect(actions.regenerate).toEqual({ visible: true, templateData: [] })
  expect(backend.requests).toEqual([])
})
