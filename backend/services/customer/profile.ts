/*
 * Reads and edits a customer's profile fields, and lists, creates and removes the points drawn
 * from their visits. Requests that carry the badge service's customer id are first translated to a
 * vorId, then pass the same access checks as the others. Reading goes through requireCustomer and
 * changing through requireEditable, before the shared world data is touched. The handlers for
 * points are built per kind, so 'focus' and 'point' share one implementation.
 */
import type { FieldSnapshot, VisitPoints } from '@/api/customerPortraitApi'
import type { CustomerSpeechHits } from '@/api/speechModelApi'
import type { ScoreTypeConfig } from '@/api/visitScoreApi'
import { optionsOf, takeField } from '#backend/records/profileField'
import { basicFields } from '#backend/records/customerRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import { changes } from '#backend/world/changes'
import type { Customer } from '#backend/world/customers'
import { follows } from '#backend/world/follows'
import { points, type PointKind } from '#backend/world/points'
import { knownValues, whereSaid } from '#backend/world/portrait'
import { requireCustomer, requireEditable } from './customers'

/** Of the badge service. */
const badgeCustomer = (call: Call, id: unknown) =>
  requireCustomer(call, call.world.customers.byAivoice(id)?.vorId)

/**
 * Looks among the basic fields first and then among those of the customer's project, so a basic
 * field wins if both use the same id. A project field without a value yields an empty string,
 * while an unknown id is refused.
 */
function fieldOf(call: Call, customer: Customer, fieldId: string) {
  // The name is added by hand under id '0', the same id that the submit route checks for a blank
  // name.
  const basics = [
    { fieldId: '0', code: 'name', name: '客户名称', value: customer.name },
    ...basicFields(customer),
  ]
  const basic = basics.find(one => one.fieldId === fieldId)
  if (basic) return basic
  const field = call.world.customers.profileFields(customer.estateId).find(one => one.fieldId === fieldId)
  return field ? { ...field, value: customer.profile[field.code] ?? '' } : refuse('400', '字段不存在或已停用')
}

/**
 * Offers the points both flat and grouped by visit. Points with visit counts 1, 2, 2 and 0 give
 * two groups, of one and two points; the one with 0 appears in allPoints only.
 */
export function visitPoints(customer: Customer, kind: PointKind) {
  const allPoints = points.of(customer, kind)
  const counts = [...new Set(allPoints.map(({ visitCount }) => visitCount))].filter(Boolean).sort()
  return {
    allPoints,
    show: allPoints.length > 0,
    points: counts.map(visitCount => {
      // Never empty, since each count was taken from these same points; that is why reading the
      // first element below works. The group's audios come from that first point alone.
      const focusList = allPoints.filter(point => point.visitCount === visitCount)
      return { visitCount, focusList, audios: focusList[0].audios ?? [] }
    }),
  } satisfies VisitPoints
}

/**
 * The outer call fixes the kind when the routes are defined, and the inner one answers each
 * request.
 */
const pointList = (kind: PointKind) => (call: Call) => {
  const allPoints = points.of(badgeCustomer(call, call.query.customerId), kind)
  return { show: allPoints.length > 0, allPoints }
}

const makePoints = (kind: PointKind) => (call: Call) => {
  const customer = requireEditable(call, call.world.customers.byAivoice(call.body.customerId)?.vorId)
  // One visit with a recording is enough. This is tested before making starts, as the points come
  // from what was said.
  const hasTalk = call.world.visits.ofCustomer(customer.vorId).some(visit => visit.recordingIds.length)
  if (!hasTalk) refuse('400', '该客户暂无可分析的录音')
  points.make(customer, kind)
}

const removePoint = (call: Call) => {
  // The two delete routes share this handler, so the id may arrive in the query or in the body.
  const id = String(call.query.id ?? call.body?.id)
  // The request names only the point, so the right to edit is checked on the customer who owns it,
  // and before the removal.
  requireEditable(call, points.customerIdOf(id) ?? refuse('400', '该内容已被删除'))
  points.remove(id)
}

export default defineService({
  'POST /customer/field/value/cfg/list-by-field': ({ body, session }) =>
    optionsOf(session.estateId, body.fieldId),
  'GET /customer/tagSnapshot/field-list': (call): FieldSnapshot[] => {
    const { vorId, fieldId } = call.query
    const customer = requireCustomer(call, vorId)
    // The current value goes into knownValues along with the field's code, so an unknown field is
    // refused before any history is gathered.
    const { code, name, value } = fieldOf(call, customer, fieldId)
    return knownValues(customer, code, value).map(({ id, value, trace, createTime }) => ({
      id,
      fieldId,
      tagName: name,
      tagValue: value,
      valueShowStr: value,
      trace,
      createTime,
    }))
  },
  'POST /customer/customer/portrait/submit': call => {
    const customer = requireEditable(call, call.body.vorId)
    // Only the name is held to this; other fields may be submitted blank as far as this check
    // goes. Spaces alone count as blank.
    if (call.body.fieldId === '0' && !call.body.fieldValue?.trim()) refuse('400', '客户姓名不能为空')
    // The result names what was changed and goes into the log entry below, so a refused field
    // leaves no entry.
    const changed = takeField(customer, call.body) ?? refuse('400', '字段不存在或已停用')
    changes.add(customer, 'customer-edit', `${call.user.name}修改了${changed}`)
  },
  'GET /customer/customer/focus/vor/list': call =>
    visitPoints(requireCustomer(call, call.query.vorId), 'focus'),
  'GET /customer/customer/point/vor/list': call =>
    visitPoints(requireCustomer(call, call.query.vorId), 'point'),

  'POST /ai-voice/audio/nlp/customer:hitList': (call): CustomerSpeechHits[] => {
    const customer = badgeCustomer(call, call.body.customerId)
    // Fields with several values hold them joined by '、', so '三房、朝南' is searched as two separate
    // values.
    const values = Object.values(customer.profile).flatMap(value => value.split('、'))
    return values.flatMap(value => {
      const said = whereSaid(customer, value)
      if (!said) return []
      const speechList = [{ speechId: `${said.recording.id}-${value}`, speechName: value }]
      // One entry per value found, not per recording: two values said in the same recording give
      // two entries with the same audioId.
      return [{ audioId: said.recording.id, hitItemList: [{ beginTime: said.line.beginTime, speechList }] }]
    })
  },
  'GET /follow/app/follow/field-hits': call => {
    // Only the last follow-up in the list is reported, and a customer without any gets an empty
    // list.
    const follow = follows.ofCustomer(requireCustomer(call, call.query.customerId)).at(-1)
    return follow ? [{ followId: follow.id, followMethod: follow.method, beginTime: 0 }] : []
  },

  'GET /panke/focus/vor/list': pointList('focus'),
  'GET /panke/focus/vor/point/list': pointList('point'),
  'GET /panke/panke/new/sop/two/stage/result/status': call => {
    // Type 3 as a number or a string selects 'point'; anything else, a missing type included,
    // falls back to 'focus'.
    const kind = Number(call.query.type) === 3 ? 'point' : 'focus'
    return points.isMaking(badgeCustomer(call, call.query.customerId), kind) ? 1 : 0
  },
  'POST /panke/panke/new/sop/two/stage/focus/create': makePoints('focus'),
  'POST /panke/panke/new/sop/two/stage/resistance/create': makePoints('point'),
  'DELETE /panke/focus/delete-focus': removePoint,
  'DELETE /follow/app/follow/focus': removePoint,

  'GET /ai-voice/visit-score/find/config': () =>
    ['销讲', '挖需', '接访时长', '互动', '标签数量'].map((_, index): ScoreTypeConfig => ({
      type: index + 1,
      scoreModelList: [{ modelId: '0', modelName: '全部模型', name: '全部模型' }],
    })),
})
