/*
 * Checks rules of the statistics that work on plain data without a mounted page: which badge a
 * report gets, which fields its detail lists, and how the material charts name, sort and colour
 * their entries.
 */
import { expect, it } from 'vitest'
import { cardVisitRing, materialBars, sandStayRing } from './components/materialCharts'
import { badgeOf, baseFieldsOf } from './reports'

// The first two rows meet two conditions at once and so pin the order of precedence.
it.each([
  [{ dealStatus: 1, interceptStatus: 1 }, '已成交'],
  [{ interceptStatus: 1, nearDelayFlag: true }, '防截客中'],
  [{ nearDelayFlag: true, repShowStatus: 2 }, '即将逾期'],
  [{ nearDelayFlag: true, repShowStatus: 10 }, undefined],
])('marks the report %o', (row, text) => expect(badgeOf(row)?.text).toBe(text))

it("shows a report's fields without name and phone, and the card number with its type", () => {
  const repBaseFields = ['name', 'cardNo', 'knowWay', 'remark'].map(fieldCode => ({
    fieldCode,
    fieldValue: '1<br/>2',
  }))
  // The list has no cardType field, so the number is expected behind the default type.
  repBaseFields[1].fieldValue = '330'
  const fields = baseFieldsOf({ knowWayDetail: '路过', repField: { repBaseFields } })
  expect(fields.map(field => field.value)).toEqual(['身份证 330', '路过', '1\n2'])
})

it('names a material without a name by its code', () => {
  expect(materialBars([{ cmeType: 77 }, { cmeType: 10 }], { 10: '文章' }).yAxis[0].data).toEqual([
    '77',
    '文章',
  ])
})

// The counts 3 and 5 make the title 8, and the zero count has no legend entry. 相册 leads the legend
// but keeps the colour of its slice at index 1.
it("sorts the card's legend by count while each slice keeps its colour", () => {
  const { slices, legend, title } = cardVisitRing({ pv: 3, videoPv: 0, photoPv: 5 })
  expect([title, ...legend.map(one => one.name)]).toEqual(['8', '相册', '服务项目'])
  expect(legend[0].color).toBe(slices[1].color)
  expect(sandStayRing().title).toBe('0s')
})
