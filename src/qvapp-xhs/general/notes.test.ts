/*
 * Pins down how received text becomes a note and is shared, how a stored record's state is read,
 * how a conversation finds its note, and what the generation switches default to.
 */
import { expect, it } from 'vitest'
import { generationParams, noteIdOf, noteRow, readNoteText, sharedText } from './notes'

it('cuts a note into paragraphs and tags, and shares what follows the body mark', () => {
  const note = readNoteText('【标题】好房\n【正文】一\n\n 二 \n#湖景 #三房\n')
  expect(note).toEqual({ paragraphs: ['【标题】好房', '【正文】一', '二'], tags: ['湖景', '三房'] })
  expect(sharedText({ title: '', ...note })).toBe('一\n\n二\n\n#湖景 #三房')
})

// The fourth row matters most: its text contains 发布 but not 已发布, so it must not count as
// published.
it.each([
  [{ publishStatus: 'success' }, '已发布至小红书', true],
  [{ published: '1' }, '已发布至小红书', true],
  [{ status: 0, statusDesc: '已发布' }, '已发布', true],
  [{ status: 0, statusLabel: '暂未发布至小红书' }, '暂未发布至小红书', false],
  [{}, '暂未发布', false],
])('reads the state of %j', (note, stateText, isPublished) =>
  expect(noteRow(note)).toMatchObject({ stateText, isPublished }),
)

// The first note has no conversation, so it is found by its own id, '1'. An unknown conversation
// gives '' and not just some note.
it.each([
  ['s', '2'],
  ['1', '1'],
  ['other', ''],
])('finds the note of conversation %s', (sessionId, id) =>
  expect(noteIdOf([{ id: '1' }, { id: '2', conversationId: 's' }], sessionId)).toBe(id),
)

it('turns a missing or unreadable switch on', () => {
  expect(generationParams({ lanStyleEnable: '0', hotKnowledge: 'x' })).toMatchObject({
    industry: '房地产-新房',
    lanStyleEnable: 0,
    hotKnowledge: 1,
    imageAssistant: 1,
    contentType: undefined,
  })
})
