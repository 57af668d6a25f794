/*
 * Checks which marked values keep their mark and how a line is split into head and rest.
 */
import { expect, it } from 'vitest'
import { filterFieldList, headedLines } from './sketch'

/**
 * Quotes are escaped as in a real attribute, so the filter has to restore them before parsing.
 */
const mark = (fieldId: string, text: string) =>
  `<span md-click dataset="{&quot;fieldId&quot;:&quot;${fieldId}&quot;}">${text}</span>`
/**
 * The id is a number here and a string in the marks, and 采光 is only a part of the value.
 */
const fields = [{ fieldId: 1, value: '学区、采光' }]

it.each([
  ['a value of the profile', mark('1', '采光'), fields, mark('1', '采光')],
  ['a changed value and an unknown field', mark('1', '价格') + mark('2', '采光'), fields, '价格采光'],
  ['an unreadable mark', '<span md-click dataset="{x}">采光</span>', fields, '采光'],
  ['anything without a profile', mark('2', '价格'), [], mark('2', '价格')],
])('checks %s', (_, sketch, fieldList, expected) => expect(filterFieldList(sketch, fieldList)).toBe(expected))

it('takes the head of a line up to its first full-width colon', () => {
  expect(headedLines('**预算**：首付：90万\n时间 10:00')).toEqual([
    { head: '预算：', rest: '首付：90万' },
    { head: '', rest: '时间 10:00' },
  ])
})
