/*
 * Checks the two functions that derive a changed record: one adds a hidden class for the name, the
 * other sets a new intent level and the field that shows it.
 */
import { expect, it } from 'vitest'
import type { CustomerRecord } from '@/api/customerApi'
import { withIntent, withNameClass } from './record'

const field = (code: string) => ({ fieldId: code, tagName: code, code, tagValue: 'A' })
const record = (...tags: ReturnType<typeof field>[]): CustomerRecord => ({
  vorId: '1',
  cusName: '林晓',
  tagClassList: [{ name: '基本信息', tags }],
})

it('adds the name as a field that no list shows, where there are fields', () => {
  const given = record(field('describe'))
  expect(withNameClass(given).tagClassList?.at(-1)).toMatchObject({
    name: '',
    noShow: true,
    tags: [{ fieldId: '0', code: 'name', tagValue: '林晓', noShow: true }],
  })
  // The given record must keep its single class, as the function returns a copy.
  expect(given.tagClassList).toHaveLength(1)
  expect(withNameClass(record()).tagClassList).toHaveLength(1)
})

// Each row holds the change, the record's own level, the text shown and the list of values. In the
// second, only the AI's level is known: it is shown, but intentLevel stays empty.
it.each([
  [{ currentIntentLevel: ' B ', aiIntentLevel: 'C' }, 'B', 'B', [{ valueName: 'B' }]],
  [{ aiIntentLevel: 'B' }, '', 'B', [{ valueName: 'B' }]],
  [{}, '', '', []],
])('takes over the intent level %o', (change, level, shown, tagValueList) => {
  const changed = withIntent(record(field('describe'), field('intent_level')), change)
  expect(changed.intentLevel).toBe(level)
  expect(changed.tagClassList?.[0].tags).toMatchObject([
    { tagValue: 'A' },
    { tagValue: shown, valueShowStr: shown, fieldValue: null, tagValueList },
  ])
})
