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

  const stored = { ...card, projectMaterialFiles: [known, added, dropped] }
  backend.answers['GET /card/api/cards/1/files'] = { data: stored }
  form.projectMaterialFiles = [known, added]
  await wechat.catchUp(form)
  expect([form.projectMaterialFiles, form.aiQaKnowledgeBases]).toEqual([[known, added], [known]])
})
