/*
 * Tests which files from the service's list reach an open form, and which must not. `remember`
 * marks the files that came with the card, `onWechatOpened` starts an import, and `catchUp` is the
 * last look before a save. `mountSetup` runs the composable without the edit page, and the form is
 * a plain object that the tests change and read directly.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { formOf } from './cardForm'
import { useWechatImport } from './useWechatImport'

it('does not take the files of a save without an answer for new ones', async () => {
  const [known, added, dropped] = [1, 2, 3].map(fileId => ({ bizType: 1, fileId, fileName: `${fileId}.pdf` }))
  const card = { cardId: 1, projectMaterialFiles: [known], cardFiles: [known] }
  const backend = useBackend({ 'GET /card/api/cards/1/files': { data: card } })
  onTestFinished(backend.end)
  const form = formOf(card)
  const { result: wechat } = mountSetup(() => useWechatImport(() => form))
  wechat.remember(card)
  form.projectMaterialFiles = [known, added, dropped]
  await wechat.catchUp(form)

  // The service has stored all three files, though the save got no answer. File 3, deleted since,
  // must not return: the first `catchUp` has marked the form's own files as seen.
  const stored = { ...card, projectMaterialFiles: [known, added, dropped] }
  backend.answers['GET /card/api/cards/1/files'] = { data: stored }
  form.projectMaterialFiles = [known, added]
  await wechat.catchUp(form)
  expect([form.projectMaterialFiles, form.aiQaKnowledgeBases]).toEqual([[known, added], [known]])
})

it('takes a file that the service lists twice once, and calls it no unsupported one', async () => {
  const file = { id: 1, bizType: 3, fileId: 1, fileName: '价格表.pdf' }
  // The repetition is removed before counting, so one file arrived and one is supported, and no
  // toast appears.
  const backend = useBackend({ 'GET /card/api/cards/1/files': { data: { cardFiles: [file, file] } } })
  onTestFinished(backend.end)
  const form = formOf({ cardId: 1 })
  const { result: wechat } = mountSetup(() => useWechatImport(() => form))
  await wechat.catchUp(form)
  expect([form.aiQaKnowledgeBases, backend.toasts]).toEqual([[file], []])
})

it.each([
  ['copies', 'after an import', true],
  ['does not copy', 'without one', false],
])('%s late materials to the files of the AI in a save %s', async (_, __, isImported) => {
  const files = [1, 2].map(id => ({ id, bizType: 3, fileId: id, fileName: `${id}.pdf` }))
  const path = 'GET /card/api/cards/1/files'
  const backend = useBackend({ [path]: { data: { projectMaterialFiles: files.slice(0, 1) } } })
  onTestFinished(backend.end)
  const form = formOf({ cardId: 1 })
  const { result: wechat } = mountSetup(() => useWechatImport(() => form))
  if (isImported) wechat.onWechatOpened()
  // The first poll runs at once and brings one file. Without an import nothing is requested, so
  // the list is still empty.
  await expect.poll(() => form.projectMaterialFiles).toHaveLength(isImported ? 1 : 0)
  // The second file comes after the import's first poll. `catchUp` must still treat it as imported
  // and copy it.
  backend.answers[path] = { data: { projectMaterialFiles: files } }
  await wechat.catchUp(form)
  expect(form.projectMaterialFiles).toEqual(files)
  expect(form.aiQaKnowledgeBases).toEqual(isImported ? files.map(file => ({ ...file, id: 0 })) : [])
})
