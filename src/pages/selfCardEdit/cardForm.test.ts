/*
 * Checks the editor's rules on plain data, without mounting a page: what stops a save, what the
 * save body contains, what a preview draft holds, and which links and picked files are accepted.
 * The cases share one complete card that passes all checks and override a few of its fields, so an
 * expected message can be traced to the override.
 */
import { expect, it } from 'vitest'
import type { BusinessCard } from '../selfCard/cardApi'
import { linkProblem } from '../selfCard/materials/cardFiles'
import { fileFilterText } from '../selfCard/materials/materialSources'
import { cardProblem, formOf, saveBodyOf } from './cardForm'
import { loadCardPreviewDraft, saveCardPreviewDraft } from './selfCardPreviewDraft'

const file = { id: 5, bizType: 2, fileId: 51, fileName: '户型.pdf' }
const card: BusinessCard = {
  cardId: 1,
  name: '许诺',
  mobile: '13800000001',
  employmentProjectName: '云栖雅苑',
  positionName: '置业顾问',
  personalIntroContext: '你好',
  projectIntroItems: [{ id: 3, title: '区位', content: '临湖' }],
  projectMaterialFiles: [file],
  cardFiles: [file],
}

// Switching the personal introduction off lifts the demand for its text. `图.png` is no document
// and is dropped, which leaves the AI without files, while `3a` is no known extension, so that
// file stays. 6e7 bytes exceed the 50 * 1024 * 1024 = 52,428,800 allowed for a file that is no
// video.
it.each<[BusinessCard, string]>([
  [{}, ''],
  [{ name: '名'.repeat(21) }, '姓名不能超过20个字符'],
  [{ mobile: '12000000000' }, '手机号格式不正确'],
  [{ personalIntroContext: ' ' }, '请填写个人简介'],
  [{ personalIntroContext: '', displayConfig: { showPersonalIntro: false } }, ''],
  [{ projectIntroItems: [{ title: '区位' }] }, '请填写项目介绍内容'],
  [{ aiQaKnowledgeBases: [{ ...file, fileName: '图.png' }] }, '请添加AI问答的知识库'],
  [{ aiQaKnowledgeBases: [{ ...file, fileName: '样板间 No.3a' }] }, ''],
  [{ projectMaterialFiles: [{ ...file, fileSize: 6e7 }] }, '项目资料文件不能超过50M：户型.pdf'],
])('checks a card with %j: %s', (changes, problem) =>
  expect(cardProblem(formOf({ ...card, ...changes }))).toBe(problem),
)

it('saves ids only for what the service gave', () => {
  // The null entry must be dropped while the form is built, or reading its title would throw.
  const form = formOf({ ...card, projectIntroItems: [null as never, ...card.projectIntroItems!] })
  form.projectIntroItems.unshift({ title: '新', content: '增' })
  // Neither entry has an id from the service. The first is saved by its `fileId`; the second has
  // nothing to refer to and is left out.
  form.projectMaterialFiles.push({ id: 0, bizType: 1, fileId: 9 }, { id: 0, bizType: 1 })
  const body = saveBodyOf(form)
  expect(body.projectIntroItems?.map(({ id, sortNo }) => [id, sortNo])).toEqual([
    [undefined, 1],
    [3, 2],
  ])
  expect(body.projectMaterialFiles).toEqual([
    { id: 5, bizType: 2, fileId: 51 },
    { bizType: 1, fileId: 9 },
  ])
  expect(body).not.toHaveProperty('avatarUrl')
})

it('keeps only the newest preview draft, without the hidden sections', () => {
  const first = saveCardPreviewDraft(formOf(card))
  // Storing the second draft removes the first. Switches that the card does not give count as on,
  // hence `showShareBtn`.
  const second = saveCardPreviewDraft(formOf({ ...card, displayConfig: { showProjectIntro: false } }))
  expect(loadCardPreviewDraft(first)).toBeUndefined()
  expect(loadCardPreviewDraft(second)).toMatchObject({
    projectIntroItems: [],
    showShareBtn: true,
    cardFiles: [{ sortNo: 1 }],
  })
})

it.each([
  ['HTTPS://a.cn', true],
  ['https://', false],
  ['ftp://a.cn', false],
  ['https://a.cn/a b', false],
])('takes the address %s: %s', (url, passes) => expect(!linkProblem('标题', url)).toBe(passes))

// The counts are named only when some files remain, as with 1 + 1 of 3. When none remain, the text
// gives just the reason.
it.each([
  [1, 1, 3, '已过滤1个格式不支持、1个超过大小限制的文件'],
  [1, 1, 2, '所选文件格式或大小不支持'],
  [2, 0, 2, '所选的文件格式不支持'],
  [0, 1, 1, '所选文件大小超出限制'],
  [0, 0, 1, ''],
])('%i of the wrong kind and %i too large of %i: %s', (format, size, total, text) =>
  expect(fileFilterText(format, size, total)).toBe(text),
)
