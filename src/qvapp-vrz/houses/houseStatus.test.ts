/*
 * Pins down what each role reads and sees for a house, how a project's colours become style texts,
 * which text colour goes on a ground, and how amounts are written.
 */
import { expect, it } from 'vitest'
import {
  estateHouseColors,
  houseStatusStyle,
  houseStatusText,
  saleStatusColor,
  searchStatusEntry,
} from './houseStatus'
import { wanText, yuanText } from '@/utils/money'
import { textOn } from '../util/textOn'

// The fifth column is a key of `saleStatusColor`, with -1 for the masked entry. Grid and search
// differ on purpose in the last columns: another user's pledge, state 10, reads '认筹' in the grid
// but '待售' in the search.
it.each([
  ['XSJL', 8, false, '认购', 8, '认购'],
  ['XSJL', 12, false, '其他', -1, '其他'],
  ['ZYGW', 8, false, '已售', -1, '已售'],
  ['ZYGW', 8, true, '认购', 8, '认购'],
  ['TDJL', 4, false, '已售', -1, '已售'],
  ['ZYGW', 10, false, '认筹', 10, '待售'],
  ['ZYGW', 3, false, '销控', 3, '销控'],
  ['ZYGW', 1, false, '', 2, '初始'],
])('shows %s a house at %i (own: %s) as "%s"', (roleCode, saleStatus, isOwn, text, color, inSearch) => {
  // The house id is a string and the reference a number, so ownership must be compared as text.
  const house = { houseId: '7', saleStatus }
  const viewer = { roleCode, saleHouseRef: isOwn ? [7] : [] }
  expect(houseStatusText(house, viewer)).toBe(text)
  expect(houseStatusStyle(house, viewer)).toBe(saleStatusColor[color])
  expect(searchStatusEntry(house, viewer, {}).text).toBe(inSearch)
})

it("takes a project's colours, and nothing else into the style", () => {
  const colors = estateHouseColors([
    { houseState: 4, colorCode: '#FFAF40' },
    { houseState: 5, colorCode: 'red;position:fixed' },
    { houseState: 6, colorCode: '#FFF' },
  ])
  // The pairs FF, AF and 40 become 255, 175 and 64 at a tenth of full strength.
  expect(colors[4]).toMatchObject({
    itemStyle: 'background-color:rgba(255, 175, 64, 0.1)',
    labelStyle: 'background-color:#FFAF40',
  })
  // A value with a semicolon is dropped whole; otherwise it could add declarations to the style.
  expect(colors[5]).toBeUndefined()
  // Three digits do not split into pairs, so the cell takes the colour undiluted.
  expect(colors[6]).toMatchObject({ itemStyle: 'background-color:#FFF', labelStyle: 'background-color:#FFF' })
  expect(colors[6]!.badgeStyle).toBe('background-color:#FFF;color:var(--ink)')
})

it.each([
  ['#CF3242', 'var(--on-fill)'],
  ['#F2493C', '#000'],
  ['#3AA58A', 'var(--ink)'],
  ['var(--accent)', 'var(--on-fill)'],
])('writes on %s in %s', (ground, text) => expect(textOn(ground)).toBe(text))

// 1,005,050 is 100.505万 and has to round up; zero is written out, while null gives an empty text.
it('writes amounts', () => {
  expect([1_234_567, 1_005_050, 0, null].map(wanText)).toEqual(['123.46万', '100.51万', '0', ''])
  expect([1_234_567.5, '900', null].map(value => yuanText(value))).toEqual(['1,234,567.50元', '900元', ''])
})
