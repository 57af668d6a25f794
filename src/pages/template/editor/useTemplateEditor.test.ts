import { afterAll, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { getEditorDataSources, setEditorDataSources } from '../editorDataSources'
import { editorId } from './templateForm'
import { useTemplateEditor } from './useTemplateEditor'

const backend = useBackend()
afterAll(backend.end)

it('keeps the sources that were chosen while the presets of the scene were loading', async () => {
  let answer!: () => void
  const presets = [{ children: [{ sourceCode: 'transcript', sourceName: '转写', presetSelected: true }] }]
  backend.answers['GET /template-center/api/template/scene/data-source/list'] = () =>
    new Promise(done => (answer = () => done({ data: presets })))
  const editor = useTemplateEditor(() => {})
  const names = () => getEditorDataSources(editorId).map(({ sourceName }) => sourceName)

  const applied = editor.handleApplyScene({ sceneCode: 'customer-a', sceneName: '客户' })
  await vi.waitFor(() => expect(answer).toBeTruthy())
  setEditorDataSources(editorId, [{ sourceCode: 'portrait', sourceName: '画像' }])
  answer()
  await applied
  expect([names(), editor.canSave.value]).toEqual([['画像'], true])
})
