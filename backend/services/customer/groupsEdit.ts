/*
 * Checks and saves a user's own customer groups, each a name with filter conditions. All three
 * handlers first make sure that the conditions refer to fields the estate still has. Saving then
 * either adds a group or rewrites an existing one in place, and answers with its id.
 */
import type { TempGroupCondition } from '../../../src/utils/temp-condition'
import { filterFields } from '#backend/records/filters'
import { type Call, defineService, refuse } from '#backend/server/service'

/**
 * The code may come under either key; an empty fieldCode gives way to filedCode.
 */
const codeOf = ({ fieldCode, filedCode }: TempGroupCondition) => fieldCode || filedCode || ''

/** Do the fields of these conditions still exist? */
function areKnown({ session }: Call, conditions: TempGroupCondition[]) {
  const codes = new Set(filterFields(session.estateId).map(field => field.code))
  // An empty list passes, so saving has to check separately that there are conditions.
  return conditions.every(condition => codes.has(codeOf(condition)))
}

export default defineService({
  'POST /customer/customer-group/conditions/temp:check': call =>
    areKnown(call, Array.isArray(call.body) ? call.body : []),
  // Only told: lists and boards send their filter with each request.
  'POST /customer/customer-group/temp-group': call => {
    if (!areKnown(call, call.body.rule?.conditions ?? [])) refuse('400', '画像字段已经发生变更，请重新选择')
  },
  'POST /customer/customer-group/save': call => {
    const { world, user, session, body } = call
    const groups = world.groups.of(user.id, session.estateId)
    const name = String(body.groupName ?? '').trim()
    const conditions: TempGroupCondition[] = body.rule?.conditions ?? []
    // No id means a new group; an id that matches none of the user's groups is refused instead of
    // creating one.
    const group = body.id ? groups.find(one => one.id === String(body.id)) : undefined
    if (body.id && !group) refuse('400', '分组不存在或已被删除')
    if (group && !group.own) refuse('400', '系统分组不能修改')
    if (!name || name.length > 15) refuse('400', '分组名称为1-15个字')
    // The group being edited is left out of the comparison, so it can be saved again under its own
    // name.
    if (groups.some(other => other !== group && other.name === name))
      refuse('400', '已有同名分组，请换一个名称')
    if (!conditions.length || !areKnown(call, conditions)) refuse('400', '分组条件已失效，请重新选择')
    if (!group) return world.groups.add(user.id, session.estateId, { name, conditions }).id
    // Reached after all checks, so a refused edit leaves the group as it was.
    Object.assign(group, { name, conditions })
    return group.id
  },
})
