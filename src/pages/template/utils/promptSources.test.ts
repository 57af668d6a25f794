/*
 * Sends prompts and loosely shaped records through the parser, the normaliser and the deletion
 * marking, and compares the results with literal values. Several cases feed a result back in,
 * because a prompt or a source list is read and saved repeatedly and must not grow or drift. The
 * fixtures come first: two tags, and a `files` helper that builds a source with chosen items. The
 * deletion cases pass in their own fetchers, which settle at once.
 */
import { describe, expect, it } from 'vitest'
import { markDeletedDataSources } from './deletedSources'
import {
  collectSelectedOptionIds,
  normalizeDataSourceEntry,
  normalizeDataSourceList,
  resolveSourceOptionId,
} from './promptSources'
import { buildSubmitPrompt, parsePromptTags, readStoredPrompt } from './promptTags'

/**
 * The digit after `tq:` decides the defaults: type 3 becomes a knowledge base source, type 1 gets
 * the code `project-reference-1`. The second tag has an empty id, which is still a valid tag.
 */
const manual = '[[tq:3:51|户型手册]]'
const project = '[[tq:1:|项目]]'

describe('prompt tags', () => {
  // A malformed tag such as `tq:x:1` is cut from the text but yields no source. Text that doesn't
  // end in `]]` is returned untouched, trailing space included. In `[[1],[2]]` the inner part
  // `1],[2` holds brackets, so the scan stops there.
  it.each([
    [`总结  \n${manual}\n\n${project} `, '总结', ['户型手册', '项目']],
    ['总结 [[tq:x:1|坏]]', '总结', []],
    [`先读${manual}再总结 `, `先读${manual}再总结 `, []],
    ['矩阵 [[1],[2]]', '矩阵 [[1],[2]]', []],
    [null, '', []],
  ])('reads %j', (prompt, text, names) => {
    const { cleanLlm, dataSourceList } = parsePromptTags(prompt)
    expect([cleanLlm, dataSourceList.map(({ name }) => name)]).toEqual([text, names])
  })

  it('writes each tag once, however often a prompt is saved', () => {
    const list = parsePromptTags(manual + project).dataSourceList
    const sent = buildSubmitPrompt('总结', list)
    expect(parsePromptTags(sent)).toEqual({ cleanLlm: '总结', dataSourceList: list })
    expect(buildSubmitPrompt(sent, list)).toBe(sent)
  })

  // Both stored sources have id 51, but only the second also has the tag's name, so just that one
  // gets the token back and one tag is written.
  it('keeps the tag of a stored source that names its document only in its configuration', () => {
    const stored = { sourceCode: 'knowledge-base', sourceName: '户型手册', sourceConfig: { refId: 51 } }
    const { text, sources } = readStoredPrompt(`总结\n${manual}`, [{ ...stored, sourceName: '价格' }, stored])
    expect(buildSubmitPrompt(text, normalizeDataSourceList(sources))).toBe(`总结\n${manual}`)
  })
})

const files = (sourceCode: string, selectedItems: object[]) => ({
  sourceCode,
  sourceGroupCode: sourceCode,
  sourceName: '文件',
  sourceSnapshot: { selectedItems },
})

describe('entries', () => {
  it('takes a present but empty name as invalid, and a missing one from the snapshot', () => {
    const record = { sourceCode: 'a', sourceSnapshot: { sourceName: '原文' } }
    expect(normalizeDataSourceEntry({ ...record, sourceName: '' })).toBeUndefined()
    expect(normalizeDataSourceEntry(record)).toMatchObject({ name: '原文', status: 1, isRequired: 0 })
  })

  // The first pass stores `optionId` '7' on the item, and that field is looked up first, so the
  // second pass finds the same id.
  it('is not changed by normalising again', () => {
    const once = normalizeDataSourceList([
      files('custom-template-result', [{ templateId: 7, title: '点评' }]),
    ])
    expect(once[0].sourceConfig).toMatchObject({ id: '7', selectedIds: ['7'] })
    expect(normalizeDataSourceList(once)).toEqual(once)
  })

  // `other` has no id fields of its own, so the general list applies, which starts with the
  // template id.
  it.each([
    ['custom-template-result', 'template'],
    ['personal-knowledge-base', 'key'],
    ['project-knowledge-base', 'file'],
    ['other', 'template'],
  ])('finds the option id of group %s', (sourceGroupCode, id) => {
    const item = { sourceGroupCode, id: 'id', templateId: 'template', fileKey: 'key', fileId: 'file' }
    expect(resolveSourceOptionId(item)).toBe(id)
  })

  // The entry's own id 9 stays out, because it counts only when there are neither stored ids nor
  // items.
  it('collects stored ids before those of the items, each once', () => {
    const entry = {
      ...files('knowledge-base', [{ id: 2 }, { id: 1 }]),
      id: 9,
      sourceConfig: { selectedIds: [2] },
    }
    expect(collectSelectedOptionIds(entry)).toEqual(['2', '1'])
  })

  it.each([
    [true, undefined],
    [false, ['88']],
  ])('takes the id of a source for a chosen item unless it is preset: %s', (presetSelected, selectedIds) => {
    const [entry] = normalizeDataSourceList([{ ...files('knowledge-base', []), id: 88, presetSelected }])
    expect(entry.sourceConfig.selectedIds).toEqual(selectedIds)
  })
})

describe('deleted files', () => {
  const list = [
    files('knowledge-base', [{ id: 'a', deleted: true }, { id: 'b' }]),
    files('personal-knowledge-base', [{ id: 'c' }, { id: 'upload', skipDeletedStateCheck: true }]),
    { refType: 3, refId: 'd', name: '手册' },
  ]
  // Yields a list of marks for a source with items, and a single mark for one without.
  const marks = async (fetchers: Parameters<typeof markDeletedDataSources>[1]) =>
    (await markDeletedDataSources(list, fetchers)).map(
      entry => entry.sourceSnapshot.selectedItems?.map(item => item.deleted) ?? entry.deleted,
    )

  // `b` is absent from the answer and becomes deleted, while the old mark of `a` is lifted. An
  // empty preview counts as a deleted document.
  it('follows the answers, except for local uploads', async () => {
    const answer = (data: unknown) => async () => ({ data })
    const fetchers = {
      resourceFiles: answer([{ id: 'a' }]),
      personalFiles: answer([{ fileId: 'c', exists: false }]),
      preview: answer({}),
    }
    expect(await marks(fetchers)).toEqual([[false, true], [true, false], true])
  })

  it('keeps the marks when the checks fail', async () => {
    const fail = () => Promise.reject(new Error('offline'))
    const fetchers = { resourceFiles: fail, personalFiles: fail, preview: fail }
    expect(await marks(fetchers)).toEqual([[true, false], [false, false], false])
  })
})
