/*
 * Drives the edit page as a user does, by tapping and typing, and checks the body of the save
 * request. This covers the way from loading the card through the dialogs and the last look at the
 * service's files to the request itself.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import SelfCardEdit from './selfCardEdit.page.vue'

/**
 * Three sections are off, so a save needs only the basic fields and at least one project material,
 * whose switch is on by default.
 */
const person = {
  cardId: 1,
  name: '许诺',
  mobile: '13800000001',
  employmentProjectName: '云栖雅苑',
  positionName: '置业顾问',
  displayConfig: { showPersonalIntro: false, showProjectIntro: false, showAiQa: false },
}

it('keeps the typed texts of a web link whose address is listed already', async () => {
  // The link added below has the same address. It must stay a second entry with its own title and
  // description, not be dropped as a repetition.
  const listed = { bizType: 5, pageTitle: '一期', pageUrl: 'https://example.com/vr' }
  const card = { ...person, projectMaterialFiles: [listed] }
  const backend = useBackend({
    'GET /card/api/cards/1': { data: card },
    'GET /card/api/cards/1/files': { data: card },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(SelfCardEdit, {}, '?cardId=1')

  await tap('添加word/PDF/excel/图片/视频文件')
  await tap('网页链接')
  const texts = { 页面标题: '二期', 网页链接: listed.pageUrl, 页面描述: '样板间' }
  for (const [label, text] of Object.entries(texts))
    await typeInto(root.querySelector<HTMLInputElement>(`input[aria-label="${label}"]`), text)
  await tap('确定')
  await tap('保存')
  // Undefined until the save has been sent, so the poll below goes on trying.
  const body = () => backend.requests.find(({ method }) => method === 'POST')?.data
  await expect
    .poll(() => body()?.projectMaterialFiles)
    .toMatchObject([
      { pageTitle: '一期' },
      { pageTitle: '二期', pageDesc: '样板间', pageUrl: listed.pageUrl },
    ])
})

it('saves a name and keeps files without an ending, also while the files cannot be read', async () => {
  // The name has no extension, so only `fileType` tells the kind. The file must survive in both
  // lists, although the AI section is switched off.
  const files = [{ id: 5, bizType: 2, fileId: 51, fileName: '样板间效果图', fileType: 'word' }]
  const backend = useBackend({
    'GET /card/api/cards/1': { data: { ...person, projectMaterialFiles: files, cardFiles: files } },
    'GET /card/api/cards/1/files': { code: '500', msg: '服务繁忙' },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(SelfCardEdit, {}, '?cardId=1')
  const name = () => root.querySelector<HTMLInputElement>('input[aria-label="姓名"]')
  // The field is not there at once, so typing has to wait for it.
  await expect.poll(name).toBeTruthy()
  await typeInto(name(), '许言')
  await tap('保存')
  const stored = [{ id: 5, bizType: 2, fileId: 51 }]
  await expect
    .poll(() => backend.requests.find(({ method }) => method === 'POST')?.data)
    .toMatchObject({ name: '许言', projectMaterialFiles: stored, cardFiles: stored })
})
