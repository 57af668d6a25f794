/*
 * Checks how a history record gets its label and level, which levels are on offer and how the
 * comment field is found. The label cases run in the order in which judgeSourceLabel decides:
 * expiry, a given label, the event type, the source type and last the dashes.
 */
import { expect, test } from 'vitest'
import { intentFieldId, judgeSourceLabel, levelsOf, recordLevel } from './history'

test.each([
  [{ status: 5, sourceLabel: '顾问' }, 'AI（已过期）'],
  [{ sourceLabel: ' AI ' }, 'AI判定'],
  [{ sourceLabel: '批量导入', eventType: 'AI_JUDGE' }, '批量导入'],
  [{ eventType: 'ai_pending_confirm' }, 'AI待确认'],
  [{ eventType: 'AI_REJUDGE' }, '重新判定'],
  [{ eventType: 'level_modify' }, '顾问修改'],
  [{ eventType: 'IMPORT', sourceType: 'ai' }, 'AI判定'],
  [{ sourceType: 'IMPORT' }, 'IMPORT'],
  [{}, '--'],
])('%j is called %s', (record, label) => expect(judgeSourceLabel(record)).toBe(label))

test('a judgement of the AI shows its own level first, any other the one that counts', () => {
  const both = { afterAiIntentLevel: 'A', afterIntentLevel: 'B' }
  expect(recordLevel({ eventType: 'ai_judge', ...both })).toBe('A')
  expect(recordLevel({ eventType: 'MANUAL', ...both })).toBe('B')
  // The two levels after the change and the AI's level before it are missing, so the search ends
  // at the fourth choice.
  expect(recordLevel({ eventType: 'AI_JUDGE', beforeIntentLevel: 'C' })).toBe('C')
  expect(recordLevel({})).toBe('')
})

test('levels on offer, and the field of the comments', () => {
  expect(
    levelsOf([
      { value: ' b ', status: 1 },
      { value: 'c', status: 0 },
      { value: ' ', status: 1 },
    ]),
  ).toEqual(['B'])
  // Blanks around the code and the id are trimmed, and a match in the second class is found too.
  const tags = [
    { fieldId: '1', tagName: '', code: 'age' },
    { fieldId: ' 2 ', tagName: '', code: 'intent_level ' },
  ]
  expect(
    intentFieldId({
      tagClassList: [
        { name: '', tags: [] },
        { name: '', tags },
      ],
    }),
  ).toBe('2')
  expect(intentFieldId({})).toBe('')
})
