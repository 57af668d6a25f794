/*
 * Builds portraits of a group of customers: for each field, how many of them have each value. A
 * request is first turned into the list of customers that the named user sees and that pass the
 * filter, and the counts are made from that list. Cards, counts and CSV exports all use the same
 * counting. The switch for unknown values, the card order and the exported sheets are kept between
 * requests.
 */
import { filterFields } from '#backend/records/filters'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { tempTest } from './customers'

const showsUnknown = keep('portrait unknown switch', () => new Set<string>())
/**
 * The key joins user, estate and group, so each user arranges the cards of each group separately.
 * Reading and saving must build it alike.
 */
const orders = keep('portrait card orders', () => new Map<string, { id: string; hasShow: boolean }[]>())
const sheets = keep('portrait exports', (): string[] => [])

const graphFields = (estateId: string) =>
  filterFields(estateId).filter(({ code, values }) => code === 'name' || (values && code !== 'todo'))
const graphOf = ({ code, name }: { code: string; name: string }) => ({
  id: code,
  fieldCode: code,
  fieldName: name,
})

/** A shared link has no session, so the request names whose customers are meant. */
function customersOf(call: Call) {
  const { estateId, currentUserId, groupId, tempCondition } = call.body
  const user = call.world.people.find(currentUserId) ?? refuse('400', '分析已过期，请从客户列表重新打开')
  // The filter must judge as the named user in the named estate, so both are replaced in a copy of
  // the call.
  const owner = { ...call, user, session: { ...call.session, estateId } }
  // A single group outranks the groups in the condition; 0 or no group leaves those in force.
  const groupIds = groupId && groupId !== '0' ? [String(groupId)] : tempCondition?.groupIds
  const isIn = tempTest(owner, { ...tempCondition, groupIds })
  return call.world.customers.seenBy(user.id, estateId).filter(isIn)
}

/**
 * Callers that count several fields pass the customers in, which saves filtering them again for
 * each field.
 */
function spreadOf(call: Call, fieldCode: string, customers = customersOf(call)) {
  const field =
    graphFields(call.body.estateId).find(({ code }) => code === fieldCode) ?? refuse('400', '画像字段不存在')
  // An option with children is replaced by them, so the labels come from the lowest level.
  const options = (field.values ?? []).flatMap(option => option.children ?? option)
  // A field may give one value or several. Empty ones are dropped and repeats merged, so a
  // customer counts once per value: a, a and an empty string leave just a.
  const read = customers.map(customer => [
    ...new Set([field.read(customer)].flat().map(String).filter(Boolean)),
  ])
  const counts = new Map<string, number>()
  // A customer with two values adds to both, so the counts can sum to more than the number of
  // customers.
  for (const code of read.flat()) counts.set(code, (counts.get(code) ?? 0) + 1)
  const contentBodyList = [...counts]
    .sort((a, b) => b[1] - a[1])
    .slice(0, 200)
    .map(([code, count]) => ({
      code,
      count,
      value: options.find(({ value }) => value === code)?.name ?? code,
    }))
  const unknown = read.filter(values => !values.length).length
  const withUnknown = call.body.unknownSwitch && unknown > 0
  // Added after sorting and cutting, so it stands last and can't be pushed out by 200 more
  // frequent values.
  if (withUnknown) contentBodyList.push({ code: 'unknown', value: '未知', count: unknown })
  // Of 10 customers with 3 unknown, the count is 10 when these are shown and 7 when they aren't.
  return {
    fieldFormat: field.format,
    fieldCode,
    fieldName: field.name,
    count: read.length - (withUnknown ? 0 : unknown),
    contentBodyList,
  }
}

export default defineService({
  'GET /customer/common/portrait/unknown/get-cache': ({ user }) => showsUnknown.has(user.id),
  'POST /customer/common/portrait/unknown/save-cache': ({ user, body }) =>
    void (body.unknownSwitch ? showsUnknown.add(user.id) : showsUnknown.delete(user.id)),

  'POST /vor-ai/out/graph/list': call => ({
    limit: 15,
    graphList: customersOf(call).length ? graphFields(call.body.estateId).map(graphOf) : [],
  }),
  'POST /vor-ai/out/graph/list/count': call => {
    const customers = customersOf(call)
    return graphFields(call.body.estateId).map(({ code }) => ({
      fieldCode: code,
      count: spreadOf(call, code, customers).count,
    }))
  },
  'POST /vor-ai/out/graph/card': call => spreadOf(call, call.body.fieldCode),
  // The sample's only text field is the name, so the classes are the most common surnames.
  'POST /vor-ai/out/graph/intellij-class': ({ body }) => {
    const counts = new Map<string, number>()
    for (const { name, count } of body.values ?? []) counts.set(name[0], (counts.get(name[0]) ?? 0) + count)
    const sorted = [...counts]
      .sort((a, b) => b[1] - a[1])
      .map(([surname, count]) => ({ name: `${surname}姓`, count }))
    // What lies beyond the five largest is summed up: counts 9, 8, 5, 4, 3, 2 and 1 leave 3 for
    // the last class, which is omitted when nothing remains.
    const rest = sorted.slice(5).reduce((sum, { count }) => sum + count, 0)
    return { classes: [...sorted.slice(0, 5), ...(rest ? [{ name: '其他', count: rest }] : [])] }
  },
  'POST /vor-ai/out/graph/export': call => {
    const { fieldName, contentBodyList } = spreadOf(call, call.body.fieldCode)
    // A quote inside a quoted CSV value is written twice, or it would end the value early.
    const rows = contentBodyList.map(({ value, count }) => `"${value.replaceAll('"', '""')}",${count}`)
    // push returns the new length, so the first sheet becomes 1.csv. The leading mark lets
    // spreadsheet programs recognise UTF-8.
    return `${call.origin}/vor-ai/out/graph/file/${sheets.push([`\ufeff${fieldName},客户数`, ...rows].join('\r\n'))}.csv`
  },
  'GET /vor-ai/out/graph/file/:name': ({ params }) => {
    // parseInt stops at the dot: 2.csv reads as 2, which is index 1. A name without a number finds
    // no sheet and gives 404.
    const sheet = sheets[parseInt(params.name) - 1]
    return new Response(sheet ?? '', {
      status: sheet ? 200 : 404,
      headers: { 'content-type': 'text/csv; charset=utf-8' },
    })
  },

  'GET /vor-ai/out/graph/sort': ({ query, user, session }) => {
    const estateId = query.estateId || session.estateId
    const order = orders.get(`${query.currentUserId || user.id}/${estateId}/${query.groupId}`) ?? []
    // Places start at 1, so a field that isn't found yields 0 and falls through to the place after
    // all the others. With two saved cards, an unsaved field gets place 3 and is shown by default.
    const placeOf = (id: string) => order.findIndex(one => one.id === id) + 1 || order.length + 1
    return graphFields(estateId)
      .map(({ code: id, name }) => ({
        id,
        fieldName: name,
        hasShow: order[placeOf(id) - 1]?.hasShow ?? true,
      }))
      .sort((a, b) => placeOf(a.id) - placeOf(b.id))
  },
  'POST /vor-ai/graph/sort': ({ body, user, session }) =>
    void orders.set(`${user.id}/${session.estateId}/${body.groupId}`, body.graphs ?? []),
})
