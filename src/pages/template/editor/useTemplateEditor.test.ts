/*
 * Runs the editor's composables without its page, against one simulated backend whose answers the
 * tests set per route. Several answers are held back in a promise, so that a test can act while a
 * request is under way and then release it. The list of data sources lives outside the composables
 * under `editorId` and carries over from test to test.
 */
import { afterAll, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { getEditorDataSources, setEditorDataSources } from '../editorDataSources'
import { editorId } from './templateForm'
import { useTemplateActions } from './useTemplateActions'
import { useTemplateEditor } from './useTemplateEditor'

const backend = useBackend()
afterAll(backend.end)

it('keeps the sources that were chosen while the presets of the scene were loading', async () => {
  // Assigned when the request arrives. Calling it releases the presets.
  let answer!: () => void
  const presets = [{ children: [{ sourceCode: 'transcript', sourceName: '转写', presetSelected: true }] }]
  backend.answers['GET /template-center/api/template/scene/data-source/list'] = () =>
    new Promise(done => (answer = () => done({ data: presets })))
  const editor = useTemplateEditor(() => {})
  const names = () => getEditorDataSources(editorId).map(({ sourceName }) => sourceName)

  // Form and list are still empty, so no question about switching the scene comes up and the
  // request goes out directly.
  const applied = editor.handleApplyScene({ sceneCode: 'customer-a', sceneName: '客户' })
  await vi.waitFor(() => expect(answer).toBeTruthy())
  // Chosen while the request is pending. The preset '转写' would fill the list if it were still
  // empty, so finding only '画像' shows that the choice won.
  setEditorDataSources(editorId, [{ sourceCode: 'portrait', sourceName: '画像' }])
  answer()
  await applied
  // `canSave` must be true again as well, though the presets were not used.
  expect([names(), editor.canSave.value]).toEqual([['画像'], true])
})

it('lets nobody edit or publish the old text of a template that was restored', async () => {
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const detail = 'GET /template-center/api/template/general/detail'
  backend.answers[detail] = { data: { llm: '旧' } }
  const { result } = mountSetup(() => {
    const editor = useTemplateEditor(() => {})
    // Makes the editor ask the route for general templates, which is the one answered here.
    editor.pageParams.isCustom = false
    return { ...editor, ...useTemplateActions(editor, () => {}) }
  })
  await result.template.load()
  let fail: undefined | (() => void)
  // From now on the detail hangs until `fail` is called and then answers with an error code. The
  // first load has already put the old text into the editor.
  backend.answers[detail] = () => new Promise(done => (fail = () => done({ code: '500' })))
  const restored = result.handleConfirmReset()
  await vi.waitFor(() => expect(fail).toBeTruthy())
  // While the reload is pending the status must not be that of a loaded template, and after the
  // failure it must not return to it.
  expect(result.template.status).toBe('loading')
  fail!()
  await restored
  expect(result.template.status).toBe('failed')
})

it("adds a photo's sources to those of the scene, in place of an earlier photo's", async () => {
  onTestFinished(standIn('media', { choosePictures: async () => [{ path: '/photo.jpg' }] as any }))
  onTestFinished(
    standIn('http', { upload: async () => ({ data: { code: '0', data: { url: 'u' } } }) as any }),
  )
  // A source without a token, like one from a scene. It has to survive both photos.
  setEditorDataSources(editorId, [{ sourceCode: 'transcript', sourceName: '转写' }])
  const { result } = mountSetup(() =>
    useTemplateActions(
      useTemplateEditor(() => {}),
      () => {},
    ),
  )
  // The first photo adds '户型' beside '转写'. The second removes it again, because it came from a
  // prompt's tag, and adds '价格'.
  for (const name of ['户型', '价格']) {
    const context = `整理接待\n[[tq:3:1|${name}]]`
    backend.answers['GET /template-center/photo/describe'] = { data: { context } }
    await result.handleUploadPhoto()
  }
  expect(getEditorDataSources(editorId).map(({ sourceName }) => sourceName)).toEqual(['转写', '价格'])
})

it('drops the answer to a photo whose editor was left', async () => {
  onTestFinished(standIn('media', { choosePictures: async () => [{ path: '/photo.jpg' }] as any }))
  onTestFinished(
    standIn('http', { upload: async () => ({ data: { code: '0', data: { url: 'u' } } }) as any }),
  )
  let answer: undefined | (() => void)
  backend.answers['GET /template-center/photo/describe'] = () =>
    new Promise(done => (answer = () => done({ data: { context: '整理接待\n[[tq:3:1|户型]]' } })))
  const { result, unmount } = mountSetup(() =>
    useTemplateActions(
      useTemplateEditor(() => {}),
      () => {},
    ),
  )
  const described = result.handleUploadPhoto()
  await vi.waitFor(() => expect(answer).toBeTruthy())
  // Leaves the editor while the photo is still being described. The list is then filled as the
  // next editor would do it, and the late answer must not add '户型'.
  unmount()
  setEditorDataSources(editorId, [{ sourceCode: 'transcript', sourceName: '转写' }])
  answer!()
  await described
  expect(getEditorDataSources(editorId).map(({ sourceName }) => sourceName)).toEqual(['转写'])
})
