/*
 * Checks the material lists as plain data, without a page: service groups become sections,
 * sections pass through a picker and a merge, and the result is reduced to the entries that are
 * sent. `groups` is the common input of the tests that need service data.
 */
import { expect, it } from 'vitest'
import { documentFileGroups } from '../selfCard/materials/selfCardEditMaterials'
import { flagOf } from './aiCloneDraft'
import { buildSections, itemsOf, mergeSections, sendEntries, takeFiles, withAllTicked } from './sendMaterials'

/**
 * Mixes the shapes the builder has to accept: a row id as `Id`, as `id` or absent, files out of
 * `sortNo` order, an image that the document list refuses, and a group of unknown origin.
 */
const groups = [
  {
    sourceCode: 'knowledge-base',
    files: [
      { Id: 7, fileId: 2, fileName: '价格.xlsx', sortNo: 2 },
      { id: 8, fileId: 1, fileName: '户型.pdf', sortNo: 1 },
      { fileId: 3, fileName: '样板间.png' },
    ],
  },
  { sourceCode: 'web-link', files: [{ title: 'VR看房', url: 'https://example.com/vr' }] },
  { sourceCode: 'unknown', files: [{ fileId: 4, fileName: '其他.pdf' }] },
]

it('builds sorted sections of the allowed kinds, and sends links without ids', () => {
  const { sections, dropped } = buildSections(groups, documentFileGroups)
  // Only the image counts. The group `unknown` matches no section, so its file is skipped before
  // anything is counted.
  expect(dropped).toBe(1)
  // The link leads because `web-link` stands before `knowledge-base` in the origins. Within the
  // latter, sortNo 1 comes before 2.
  expect(sendEntries(itemsOf(sections))).toEqual([
    {
      bizType: 5,
      fileName: 'VR看房',
      pageTitle: 'VR看房',
      pageDesc: '',
      pageUrl: 'https://example.com/vr',
      source: '网页链接',
    },
    { bizType: 2, fileId: 1, id: 8 },
    { bizType: 2, fileId: 2, id: 7 },
  ])
})

it('keeps files whose names tell no type', () => {
  const names = ['3#楼价目表.xlsx', '样板间 No.3a', '价格表']
  const files = names.map((fileName, fileId) => ({ fileId: fileId + 1, fileName }))
  const { sections, dropped } = buildSections([{ sourceCode: 'local', files }], documentFileGroups)
  expect([itemsOf(sections).map(item => item.fileName), dropped]).toEqual([names, 0])
})

it('keeps ticks and local files through a picker and a reload', () => {
  const ticked = withAllTicked(buildSections(groups, documentFileGroups).sections, true)
  // A picker returns its whole list, so the files already there are passed again along with the
  // new one.
  const picked = takeFiles(ticked, [...itemsOf(ticked), { bizType: 1, fileId: 9, fileName: '本地.pdf' }])
  const files = [{ fileId: 10, fileName: '导入.doc' }]
  // The code matches no section id, but the name equals the title of `wechat`, which is enough to
  // place the file there.
  const imported = { sourceCode: 'chat-import', sourceName: '微信聊天文件', files }
  // The freshly built items are all unticked, so each `true` below comes from `picked`. File 9 is
  // unknown to the service and survives as a local item.
  const merged = mergeSections(picked, buildSections([...groups, imported], documentFileGroups).sections)
  expect(itemsOf(merged).map(item => `${item.fileName} ${item.selected}`)).toEqual([
    '本地.pdf false',
    '导入.doc false',
    'VR看房 true',
    '户型.pdf true',
    '价格.xlsx true',
  ])
})

it('keeps two links to one address apart through a picker and a reload', () => {
  const { sections } = buildSections(groups, documentFileGroups)
  const ticked = withAllTicked(sections, true)
  // Shares its address with the link in `groups` and differs in title, so the address alone can't
  // identify a link.
  const added = { bizType: 5, pageTitle: '样板间', pageUrl: 'https://example.com/vr' }
  const merged = mergeSections(takeFiles(ticked, [...itemsOf(ticked), added]), sections)
  const links = itemsOf(merged).filter(item => item.bizType === 5)
  expect(links.map(item => `${item.pageTitle} ${item.selected}`)).toEqual(['VR看房 true', '样板间 false'])
})

it('sends a file once, with its relation id', () => {
  const file = { bizType: 2, fileId: 1, selected: true }
  // The first copy gives an entry without an id, the second replaces it with id 8, and the third
  // has no id and changes nothing.
  expect(sendEntries([file, { ...file, fromSendConfig: true, relationId: 8 }, file])).toEqual([
    { bizType: 2, fileId: 1, id: 8 },
  ])
})

// Case is ignored, and the boolean `false` is read as its text. `yes` and `undefined` match
// neither word list, so they take the default, true.
it('reads a text flag', () =>
  expect(['0', 'FALSE', 'yes', undefined, false].map(text => flagOf(text))).toEqual([
    false,
    false,
    true,
    true,
    false,
  ]))
