/** The desk's QR codes, and the page on which visitors sign themselves in. */
import { toBuffer } from 'qrcode'
import { blockResponse } from '#backend/assets/webPages'
import { openVisitOf, phoneOf } from '#backend/records/desk/visits'
import { type Call, defineService, refuse } from '#backend/server/service'
import { estateOf, estateOfModule } from '#backend/world/organisation'
import { deskVisits } from '#backend/world/sales/deskVisits'
import { minute } from '#backend/world/time'

/**
 * Draws QR codes as PNG and lets visitors sign in by themselves. `visitorCode` returns the url of
 * an image; that image encodes the sign page, whose form posts back and adds a desk visit. The
 * consultants' code is separate: it carries a project id and the time of drawing, and `get-common`
 * reads both back and accepts them for five minutes.
 */
async function picture(text: string) {
  const png = await toBuffer(text, { width: 560, margin: 2 })
  return new Response(new Uint8Array(png), { headers: { 'content-type': 'image/png' } })
}

/**
 * Both the image url and the text inside the code are built here, so they point to the same page.
 */
const signPage = (origin: string, moduleId: string) => `${origin}/open-api/visitor-sign/${moduleId}`
const visitorCode = ({ origin, session }: Call) =>
  `${signPage(origin, (estateOf(session.estateId) ?? refuse('400', '请先选择项目')).moduleId)}/code.png`
/**
 * Despite its name, the parameter holds a module id; the estate found has its own `id`, under
 * which visits are stored.
 */
const requireEstate = ({ params }: Call) => estateOfModule(params.estateId) ?? refuse('400', '项目不存在')

const inputStyle =
  'style="box-sizing:border-box;width:100%;height:44px;padding:0 12px;border:1px solid #e9edf2;border-radius:8px;font:inherit"'
/**
 * The form has no action, so it posts to the address it was opened at. The doubled backslash
 * leaves `\d` in the attribute, and a browser matches the pattern against the whole value.
 */
const signForm =
  `<form method="post"><h2>您的称呼</h2><input name="name" aria-label="您的称呼" required ${inputStyle}>` +
  `<h2>手机号</h2><input name="phone" type="tel" aria-label="手机号" pattern="1\\d{10}" required ${inputStyle}>` +
  '<button class="main">签到</button></form>'

export default defineService({
  'GET /api/getGuestCode': ({ query: { reqId, estateId, saleId = '' } }) =>
    picture(JSON.stringify({ reqId, estateId, saleId })),
  'GET /api/v3/qr/common': ({ query }) => picture(`sale-sign:${query.estateId}:${Date.now()}`),
  'GET /api/v3/qr/get-common': ({ query }) => {
    // Skips the full match and takes the two groups; "sale-sign:12:1700000000000" gives "12" and
    // the time in milliseconds. Other text is refused before any time is compared.
    const [, estateId, time] =
      /^sale-sign:(\d+):(\d+)$/.exec(query.q ?? '') ?? refuse('400', '这不是案场的顾问签到码')
    // A code exactly five minutes old is already refused.
    return Date.now() - Number(time) < 5 * minute
      ? { estateId }
      : refuse('400', '签到码已过期，请让前台刷新后再扫')
  },

  'POST /vazaviv-crm/crm/visit/v2/estate-sign-code': visitorCode,
  'POST /api/v3/qr/sign-in': visitorCode,
  'GET /open-api/visitor-sign/:estateId/code.png': call =>
    picture(signPage(call.origin, requireEstate(call).moduleId)),
  'GET /open-api/visitor-sign/:estateId': call =>
    blockResponse(`欢迎光临${requireEstate(call).name}`, signForm),
  'POST /open-api/visitor-sign/:estateId': call => {
    const { id } = requireEstate(call)
    // A missing body or field becomes empty text, so the check below can run on it.
    const [name, phone] = [String(call.body?.name ?? '').trim(), String(call.body?.phone ?? '')]
    // The form's pattern binds only the browser, so the number is checked again here and the form
    // shown once more.
    if (!/^1\d{10}$/.test(phone)) return blockResponse('请输入正确的手机号', signForm)
    // Someone with an open visit under this phone is not added twice, yet still sees the success
    // page, so sending the form again does no harm.
    if (!openVisitOf(id, one => phoneOf(one) === phone))
      deskVisits.add(id, { name, phone, registerAway: '自助登记', clerkId: '' })
    return blockResponse('签到成功', '<p>请稍候，前台马上为您安排置业顾问。</p>')
  },
})
