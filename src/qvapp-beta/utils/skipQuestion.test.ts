/*
 * Runs a one-rule form through createSkipQuestion and checks whether field T stays in the list of
 * shown fields. The tests take custom expressions first, then the named relations, then preset
 * answers. They share the same three conditions and the same answers, so a case differs just in
 * its rule or its presets.
 */
import { expect, it } from 'vitest'
import { createSkipQuestion, getFieldValueId } from './skipQuestion'

const condition = (name: string, fieldId: string) => ({
  name,
  rule: { fieldId, values: [{ valueId: 'yes' }] },
})
const conditions = [condition('a', 'A'), condition('b', 'B'), condition('c', 'missing')]
/**
 * With these answers a holds, because the list 'x,yes' contains yes; b fails on 'no', and c fails
 * because the form has no field 'missing'.
 */
const fields = [{ fieldId: 'A', valueId: 'x,yes' }, { fieldId: 'B', valueId: 'no' }, { fieldId: 'T' }]
const isShown = (rule: object, presets?: { fieldId: string; valueId?: string }[]) =>
  createSkipQuestion<{ fieldId: string; valueId?: string }>({
    conditions: [{ fieldId: 'T', conditions, ...rule }],
    getFieldValueId,
  })
    .exec(fields, presets)
    .includes('T')

// 'a|b&c' becomes 1|0&0 and ends as 1, while '(a|b)&c' becomes 1&0 and ends as 0. 'aa' turns into
// 11 and 'A|a' into A|1; neither is exactly 1, so the field is hidden.
it.each([
  ['a|b&c', true],
  ['(a|b)&c', false],
  ['a & ( b | 1 )', true],
  ['((a))', true],
  ['z|a', true],
  ...['', 'aa', '!b', 'a&', 'a&&a', 'a||a', '()', '(a', 'a)', ')(', 'A|a', undefined].map(text => [
    text,
    false,
  ]),
])('custom expression %j shows the field: %s', (relationValue, shown) => {
  expect(isShown({ relation: 'custom', relationValue })).toBe(shown)
})

// An empty condition list shows the field before the relation is looked at, which is why 'other'
// with null passes.
it.each([
  [{ relation: 'any' }, true],
  [{ relation: 'all' }, false],
  [{ relation: 'ANY' }, false],
  [{ relation: 'other', conditions: null }, true],
  [{ relation: 'any', conditions: [{ name: 'a' }, null] }, false],
])('rule %j shows the field: %s', (rule, shown) => {
  expect(isShown(rule)).toBe(shown)
})

// B is in the form with 'no', so its preset 'yes' is ignored; 'missing' is found in the presets
// alone.
it('reads a preset answer only when the form lacks that field', () => {
  const presets = ['B', 'missing'].map(fieldId => ({ fieldId, valueId: 'yes' }))
  expect(['b', 'c'].map(relationValue => isShown({ relation: 'custom', relationValue }, presets))).toEqual([
    false,
    true,
  ])
})
