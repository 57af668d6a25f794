/*
 * Manages the reminder rules attached to templates: listing, creating, editing and resetting them
 * to a default prompt. All rules sit in one kept array and carry an estate id, which the lookups
 * compare with the caller's session. Changes require a manager, while listing requires just an
 * existing template.
 */
import type { DefaultAlertPrompt } from '@/api/template-alert-api'
import type { AlertConfig, ReminderUser } from '../../../src/api/template-records'
import { presetsOf } from '#backend/records/templates/scenes'
import { keep } from '#backend/server/kept'
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { requireTemplate } from './templates'

const rules = keep<(AlertConfig & { estateId: string; type: number })[]>('template alert rules', () => [
  {
    id: '4800001',
    estateId: '1102',
    templateId: '410011',
    sceneCode: 'real-file-summary',
    type: 10,
    // One of them has left since.
    userIds: ['9035', '9007'],
    appNotificationOn: 1,
    smsNotificationOn: 0,
    phoneNotificationOn: 1,
    llm: '客户主动问起首付、贷款或签约时间时提醒。',
    dataSourceList: presetsOf('real-file-summary'),
  },
])

/**
 * The type comes as text from the query or as a number from a stored rule, so it is converted
 * first: '10' and 10 pick the same prompt. Other values, a missing one included, get the second
 * prompt.
 */
const defaultPrompt = (type: unknown): DefaultAlertPrompt => ({
  llm:
    Number(type) === 10
      ? '实时总结中，客户出现询问付款方式、算价、确认房号等逼单特征达到 3 个时提醒。'
      : '实时总结中，客户明确表示不满或准备离开时提醒。',
  dataSourceList: presetsOf('real-file-summary'),
})

function requireManager({ world, user, session }: Call) {
  if (!world.people.manages(user, session.estateId)) refuse('403', '仅管理者可配置提醒')
}

/**
 * The manager check comes first, so other callers get a 403 whether or not the id exists. A rule
 * of another estate looks the same as an unknown one.
 */
function requireRule(call: Call) {
  requireManager(call)
  const { body, session } = call
  return (
    rules.find(rule => rule.id === body.id && rule.estateId === session.estateId) ??
    refuse('404', '提醒配置不存在')
  )
}

/**
 * Compares strictly, so callers pass the id of the found template rather than the raw request
 * value.
 */
const rulesOf = ({ session }: Call, templateId: unknown) =>
  rules.filter(rule => rule.estateId === session.estateId && rule.templateId === templateId)

export default defineService({
  'GET /template-center/api/template/manager/list': ({ world, session: { estateId } }): ReminderUser[] =>
    world.people
      .ofEstate(estateId)
      .filter(person => world.people.manages(person, estateId))
      .map(({ id, name, avatar, roles, tenantRole }) => ({
        userId: id,
        userName: name,
        avatar: avatar.url,
        roleCodes: [...new Set([roles[estateId], tenantRole ?? []].flat())],
      })),
  'GET /template-center/api/template/alert/default/llm': ({ query }) => defaultPrompt(query.type),
  'GET /template-center/api/template/alert/config/list': call =>
    rulesOf(call, requireTemplate(call, call.query.templateId).id),
  'POST /template-center/api/template/alert/config/create': call => {
    requireManager(call)
    const { id, level2Type } = requireTemplate(call, call.body.templateId)
    if (rulesOf(call, id).length) refuse('400', '该模板已有提醒配置')
    // The body is spread first so that the id, scene and estate set here win over anything sent.
    // With one rule stored, the next id is 4800002.
    rules.push({
      ...call.body,
      id: String(4_800_001 + rules.length),
      sceneCode: level2Type,
      estateId: call.session.estateId,
    })
  },
  'PUT /template-center/api/template/alert/config/update': call =>
    void applyEdit(requireRule(call), call.body),
  'POST /template-center/api/template/alert/config/restore-default': call => {
    const rule = requireRule(call)
    // Defaults are written after the edit, so a prompt or source list in the body is overwritten
    // while its other fields can stay.
    Object.assign(applyEdit(rule, call.body), defaultPrompt(rule.type))
  },
})
