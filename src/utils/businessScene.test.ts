/*
 * Checks that the names services give a scene fold into one key and label, and that unknown or
 * absent names still get a text.
 */
import { expect, it } from 'vitest'
import { normalizeSceneKey, sceneLabel, workSceneLabel } from './businessScene'

// Without the own-property lookup, "constructor" would find a member inherited from
// Object.prototype.
it.each([
  ['AIVOICE', 'interview', '面谈'],
  ['Visit', 'interview', '面谈'],
  ['SOP', 'review', '复盘'],
  ['panke', 'review', '复盘'],
  ['medical_beauty', 'medical_beauty', '接诊'],
  ['NewScene', 'newscene', 'NewScene'],
  ['constructor', 'constructor', 'constructor'],
  [undefined, '', '暂无'],
])('%s is the scene "%s", shown "%s"', (given, key, label) => {
  expect(normalizeSceneKey(given)).toBe(key)
  expect(sceneLabel(given)).toBe(label)
})

it('names work scenes whatever their case', () => {
  expect([workSceneLabel('Measure'), workSceneLabel('other'), workSceneLabel('')]).toEqual([
    '量房',
    'other',
    '暂无',
  ])
})
