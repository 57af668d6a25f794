/** The passenger-flow cameras, and sample pages in place of that service's web front end. */
import { randomUUID } from 'node:crypto'
import { escape, blockResponse } from '#backend/assets/webPages'
import { keep } from '#backend/server/kept'
import { defineService, refuse } from '#backend/server/service'
import { estateScope, visitsIn } from '#backend/records/board/scope'
import { dayAt } from '#backend/world/time'
import type { FlowField } from '../../../src/api/flow'

/**
 * Lists the camera points of each project and serves two HTML pages. For the visit list, the token
 * route comes first: it stores the project id under a random token in `grants`, and the page
 * learns its project from that token. The camera page looks a device id up among the points of all
 * projects. `point` and `field` build the nested shape that the list returns and the camera page
 * walks through.
 */
const point = (deviceId: string, deviceName: string, cover = '', devicePurpose = ['INSPECTION']) => ({
  deviceId,
  deviceName,
  devicePurpose,
  ...(cover && { coverImg: `/oss/flow/${cover}.png`, startTime: '09:00', endTime: '18:00' }),
})
/**
 * All points go into a single `deviceList` entry, the one the camera page reads with index 0.
 */
const field = (fieldId: string, fieldName: string, ...points: ReturnType<typeof point>[]) => ({
  fieldId,
  fieldName,
  deviceList: [{ relevanceVos: points }],
})

/**
 * Keyed by project id. Numeric keys become strings, so an id from the url matches.
 */
const fields: Record<string, FlowField[]> = {
  1101: [
    field(
      '7101',
      '售楼处',
      point('7201', '前台接待区', 'lobby', ['INSPECTION', 'COUNTING']),
      point('7202', '沙盘区', 'model'),
      point('7203', '洽谈区', 'lounge'),
      point('7204', '大门', '', ['COUNTING']),
    ),
    field('7102', '样板间', point('7205', '118㎡样板间客厅', 'lounge'), point('7206', '看房通道')),
    field('7103', '停车场', point('7207', '访客车位入口', '', ['COUNTING'])),
  ],
  1102: [field('7104', '营销中心', point('7208', '一层大厅', 'lobby'), point('7209', '区域沙盘', 'model'))],
}

/** Access token to project id. */
const grants = keep('flow tokens', () => new Map<string, string>())

export default defineService({
  'GET /flow/passenger-flow/project/v1/find:algorithmInfo/:estateId': ({ params }) =>
    fields[params.estateId] ?? [],

  'POST /ne-open/authentication/v1/tripartite/inside': ({ body, user }) => {
    // `in` looks at the keys of `roles`, so a project id sent as a number matches as well. The
    // check precedes the token, so a refusal stores nothing.
    if (!(body.projectId in user.roles)) refuse('400', '没有该项目的权限')
    const accessToken = randomUUID()
    grants.set(accessToken, String(body.projectId))
    return { accessToken }
  },

  'GET /web-flow-h5/visit-list': ({ query, world }) => {
    const estateId = grants.get(query.token)
    // An absent or unknown token ends in a page with a message, since a person is looking at it.
    if (!estateId) return blockResponse('客户补录', '<p>访问凭证已失效，请返回后重新打开。</p>')
    // Starts at midnight today. Type '0' keeps every visit; any other type keeps those of the user
    // with the operator's phone, and an unknown phone matches none. Start times sort as text,
    // newest first, and characters 11 to 16 are the clock time: "2024-05-06 09:30:00" gives
    // "09:30".
    const lines = visitsIn(estateScope(estateId, dayAt(0, '00:00')))
      .filter(({ userId }) => query.type === '0' || userId === world.people.byPhone(query.operatorPhone)?.id)
      .sort((a, b) => b.visit.startTime.localeCompare(a.visit.startTime))
      .map(({ customer, visit }) => `<p>${visit.startTime.slice(11, 16)} ${escape(customer.name)}</p>`)
    const role = query.type === '0' ? '管理员' : '置业顾问'
    return blockResponse(
      '今日到访',
      `<small>示例页面 · 当前身份：${role}</small>${lines.join('') || '<p>今天还没有到访</p>'}`,
    )
  },

  'GET /web-flow-h5/': ({ query }) => {
    // Flattens projects into areas and areas into points before searching.
    const camera = Object.values(fields)
      .flat()
      .flatMap(({ deviceList }) => deviceList![0].relevanceVos!)
      .find(({ deviceId }) => deviceId === query.deviceId)
    if (!camera) return blockResponse('远程视频', '<p>没有找到该点位。</p>')
    // Points without a cover have no image, so the tag is left out altogether.
    const picture = camera.coverImg
      ? `<img src="${camera.coverImg}" alt="" style="width:100%;border-radius:8px">`
      : ''
    // The hours come from the url, hence the escaping below; without a start the whole day is
    // shown.
    const hours = query.startTime ? `${query.startTime} 至 ${query.endTime}` : '全天'
    return blockResponse(
      query.title ?? '',
      `${picture}<h2>${camera.deviceName}</h2><p>可查看时段：${escape(hours)}</p><small>示例页面：真实项目中，这里播放摄像头的实时画面。</small>`,
    )
  },
})
