/** The visit confirmation that agent and customer sign: as HTML for the screen, as a picture for the printer. */
import { escape } from '#backend/assets/webPages'
import { requireDeskVisit, visitDetail } from '#backend/records/desk/visits'
import { defineService } from '#backend/server/service'
import { maskPhone } from '#backend/world/names'
import { estateOf, estateOfModule } from '#backend/world/organisation'
import { type DeskVisit, deskVisits } from '#backend/world/sales/deskVisits'
import { toMinute } from '#backend/world/time'

/**
 * Builds one confirmation sheet in two forms from the same content. `contents` collects the title
 * and the labelled values and escapes them, so both routes can put them straight into markup. The
 * HTML route finds the visit through the call, the picture route through the module and visit ids
 * in its query. The statement and signature lines follow the table in both.
 */
const statement = '以上客户由该经纪人带至案场，三方确认信息无误。'
const signatures = ['客户签字', '经纪人签字', '案场签字'].map(who => `${who}：________________`)

/**
 * The order of the keys is the order of the printed rows. The phone is masked, and the record's
 * own is used when the detail has none. Without an agent name the whole cell is empty, not a stray
 * phone, and empty values are printed as "-".
 */
function contents(record: DeskVisit) {
  const visit = visitDetail(record)
  const rows = Object.entries({
    单据编号: visit.visitId,
    客户姓名: visit.remarkName,
    客户电话: maskPhone(visit.phone ?? record.phone),
    到访时间: toMinute(visit.registerTime),
    经纪人类型: visit.agentChannel,
    经纪人: visit.agentName && `${visit.agentName} ${visit.agentPhone}`,
    置业顾问: visit.saleName,
  }).map(([label, value]) => [label, escape(value || '-')])
  return { title: escape(`${estateOf(record.estateId)!.name}带看确认单`), rows }
}

/**
 * `content` must be escaped already; `y` is the baseline, not the top.
 */
const text = (x: number, y: number, content: string, size = 22) =>
  `<text x="${x}" y="${y}" font-size="${size}">${content}</text>`

export default defineService({
  'GET /vazaviv-crm/crm/visit/pdf/v1/replace-visit-info': call => {
    const { title, rows } = contents(requireDeskVisit(call, call.query.visitId))
    const table = rows.map(([label, value]) => `<tr><th>${label}</th><td>${value}</td></tr>`).join('')
    return `<h2 align="center">${title}</h2><table>${table}</table>${[statement, ...signatures].map(line => `<p>${line}</p>`).join('')}`
  },
  'GET /pdf/pdf/getImage/index.png': ({ query }) => {
    const estate = estateOfModule(query.estateId)
    // An unknown module skips the search, so it gets the same 404 as an unknown visit.
    const record = estate && deskVisits.find(estate.id, query.visitId)
    if (!record) return new Response('接访单不存在', { status: 404 })
    const { title, rows } = contents(record)
    const table = rows.map(([label, value], at) => {
      // Rows are 64 high from 170 on: the seventh starts at 554 and ends at 618, above the
      // statement at 690. Another two rows would run into it.
      const y = 170 + at * 64
      // The box spans 70 to 724, leaving 70 free on both sides of the 794 wide sheet, and the line
      // at 240 parts label from value.
      return `<path d="M70 ${y}h654v64H70zM240 ${y}v64" fill="none" stroke="#000"/>${text(90, y + 40, label)}${text(260, y + 40, value)}`
    })
    // The white rectangle is needed because an SVG is transparent by default. The title is centred
    // on 397, half the width, and the four closing lines stand 90 apart, the last at 960.
    const svg =
      '<svg xmlns="http://www.w3.org/2000/svg" width="794" height="1123" font-family="sans-serif"><rect width="794" height="1123" fill="#fff"/>' +
      `<g text-anchor="middle">${text(397, 110, title, 36)}</g>${table.join('')}` +
      `${[statement, ...signatures].map((line, at) => text(70, 690 + at * 90, line)).join('')}</svg>`
    return new Response(svg, {
      headers: {
        'content-type': 'image/svg+xml',
        'content-disposition': 'inline; filename="confirmation.svg"',
      },
    })
  },
})
