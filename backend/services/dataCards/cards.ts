/** Each user's data cards: their order, visibility and settings. */
import { keep } from '#backend/server/kept'
import { applyEdit, defineService, refuse, type Call } from '#backend/server/service'
import type { DataCard } from '../../../src/api/vureDir'

/**
 * Keeps one list of cards for each pair of tenant and user, built from the defaults at first use
 * and then edited in place. The routes reach it through `cardsOf`, so whichever is called first
 * creates the list. Settings travel as JSON text in `configData`, and only the base card starts
 * with any.
 */
const baseConfig = {
  condition: 'all',
  dimension: 'org_next',
  sortField: { field: 'visit' },
  dataConfig: ['visit', 'cover', 'speech', 'transfer'].map((key, rank) => ({
    key,
    rank,
    hasHide: key === 'speech' ? 0 : 1,
  })),
}

/**
 * Makes new objects on each call, so one user's edits do not show up in another's list. Ids and
 * ranks follow the position: the first card is 6601 with rank 1, the last 6607 with rank 7.
 */
const defaultCards = (): DataCard[] =>
  [
    ['base', '基础数据', 'manager'],
    ['realtime', '实时接待', 'manager'],
    ['transfer_process', '转化与过程', 'manager'],
    ['customer_source', '客户来源', 'customer'],
    ['why_not_buy', '客户为什么不买', 'customer'],
    ['budget_range', '预算范围', 'customer'],
    ['risk_warning', '风险预警', 'manager'],
  ].map(([type, name, classifyType], index) => ({
    id: `${6601 + index}`,
    type,
    name,
    classifyType,
    rank: index + 1,
    hasHide: 1,
    configData: JSON.stringify(type === 'base' ? baseConfig : {}),
  }))

const boards = keep('data cards', () => new Map<string, DataCard[]>())

function cardsOf({ user, session }: Call) {
  // The tenant is part of the key, so a user has a separate list in each.
  const key = `${session.tenantId} ${user.id}`
  if (!boards.has(key)) boards.set(key, defaultCards())
  return boards.get(key)!
}

/**
 * Only rank, visibility and settings are passed on; type and name stay as built. The bulk route
 * calls this card by card, for one card or a list.
 */
function edit(call: Call, { id, rank, hasHide, configData }: DataCard) {
  const card = cardsOf(call).find(one => one.id === id) ?? refuse('400', '卡片不存在')
  applyEdit(card, { rank, hasHide, configData })
}

export default defineService({
  'GET /vuredir/card/init/config': call => void cardsOf(call),
  'GET /vuredir/card/info/list': cardsOf,
  'POST /vuredir/card/info/detail/edit': call => edit(call, call.body),
  'POST /vuredir/card/info/edit': call => [call.body].flat().forEach((card: DataCard) => edit(call, card)),
})
