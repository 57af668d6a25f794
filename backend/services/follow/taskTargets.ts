/** Whom a follow-up task can select, by which fields, and who gets them. */
import type { EstimateBody, FieldMetadata, FilterRule } from '../../../src/api/follow-task-api'
import { world } from '#backend/world'
import { groupBy } from '#backend/world/groupBy'
import { clues } from '#backend/world/clues'

/** A customer or a clue. */
export interface Target {
  id: string
  name: string
  phone: string
  ownerId: string
  gender?: number
  avatar?: { url: string }
  /**
   * Values by field key, as the filter rules read them. Numbers must stay numbers, because meets
   * chooses its comparison by their type.
   */
  facts: Record<string, string | number>
}

const choice = (fieldKey: string, fieldName: string, names: string[], many = false): FieldMetadata => ({
  fieldKey,
  fieldName,
  fieldFormat: many ? 2 : 1,
  options: names.map(name => ({ value: name, name })),
})
/**
 * The position is the customer's dealStatus, so 0 is 未成交 and 2 is 认购. The same names are the
 * options of the stage field, and the order must hold for both.
 */
const stages = ['未成交', '认筹', '认购', '签约']

/**
 * Lists the fields that a rule may use. Each fieldKey needs a fact of the same name in targetsOf,
 * or the rule will see an empty value.
 */
export function fieldsOf(objectType: number, estateId: string): FieldMetadata[] {
  // Consultants are grouped by team, and those without one come under 未分组.
  const owner = {
    fieldKey: 'owner',
    fieldName: '负责人',
    fieldFormat: 8,
    options: [...groupBy(world.people.consultants(estateId), one => world.people.teamIn(one, estateId))].map(
      ([team, members]) => ({
        value: `team-${team?.id ?? ''}`,
        name: team?.name ?? '未分组',
        children: members.map(one => ({ value: one.id, name: one.name })),
      }),
    ),
  }
  if (objectType === 2)
    return [
      { fieldKey: 'name', fieldName: '线索姓名', fieldFormat: 3 },
      { fieldKey: 'importTime', fieldName: '导入时间', fieldFormat: 5 },
      { fieldKey: 'followCount', fieldName: '跟进次数', fieldFormat: 7, max: 999 },
      { fieldKey: 'callMinutes', fieldName: '上次通话时长（分钟）', fieldFormat: 7, inputType: 'duration' },
      owner,
    ]
  return [
    choice('intentLevel', '意向等级', [...'ABCDE']),
    choice('stage', '成交阶段', stages),
    { fieldKey: 'lastVisitTime', fieldName: '最近到访时间', fieldFormat: 5 },
    { fieldKey: 'visitCount', fieldName: '到访次数', fieldFormat: 7, max: 99 },
    { fieldKey: 'name', fieldName: '客户姓名', fieldFormat: 3 },
    owner,
    ...world.customers
      .profileFields(estateId)
      .filter(field => field.values.length)
      .map(field => choice(field.code, field.name, field.values, field.many)),
  ]
}

function targetsOf(objectType: number, estateId: string): Target[] {
  // Clues qualify in status 1 or 2. The call duration is turned from milliseconds into minutes
  // without rounding, so 90,000 becomes 1.5.
  if (objectType === 2)
    return clues
      .ofEstate(estateId)
      .filter(clue => clue.status === 1 || clue.status === 2)
      .map(({ id, clueName: name, cluePhone: phone, ownerUserId: owner, ...clue }) => ({
        id,
        name,
        phone,
        ownerId: owner,
        facts: {
          name,
          owner,
          importTime: clue.importTime.slice(0, 10),
          followCount: clue.followCount,
          callMinutes: (clue.duration ?? 0) / 60_000,
        },
      }))
  // Only valid customers qualify. The fixed facts are written after the profile and win over a
  // profile field with the same key. Visit times are cut to the date, so rules compare whole days.
  return world.customers
    .ofEstate(estateId)
    .filter(customer => customer.valid)
    .map(({ vorId: id, name, phone, consultantId: owner, gender, avatar, ...customer }) => ({
      id,
      name,
      phone,
      ownerId: owner,
      gender,
      avatar,
      facts: {
        ...customer.profile,
        name,
        owner,
        intentLevel: customer.intentLevel,
        stage: stages[customer.dealStatus],
        lastVisitTime: customer.lastVisitTime.slice(0, 10),
        visitCount: customer.visitCount,
      },
    }))
}

function meets({ facts }: Target, { fieldKey, operator, values }: FilterRule) {
  // A missing fact becomes an empty string and counts as empty; the number 0 does not.
  const fact = facts[fieldKey] ?? ''
  // The values are converted to the type of the fact. Without this, a visit count of 3 would not
  // come before '10', since text compares digit by digit.
  const wanted = (values ?? []).map(value => (typeof fact === 'number' ? Number(value) : String(value)))
  const contains = wanted.some(value => String(fact).includes(String(value)))
  // All operators are worked out and one is picked. before has to exclude the empty string, which
  // sorts ahead of any date; after needs no such guard. Both are strict, so an equal date meets
  // neither.
  const results: Record<string, boolean> = {
    eq: wanted.includes(fact),
    ne: !wanted.includes(fact),
    contains,
    not_contains: !contains,
    before: fact !== '' && fact < wanted[0],
    after: fact > wanted[0],
    empty: fact === '',
    not_empty: fact !== '',
  }
  // An unknown operator gives undefined, which every treats as not met, so the rule selects
  // nobody.
  return results[operator]
}

/** The selected targets, and a salesperson for each one that can be assigned. */
export function select(
  { objectType, filterConfig, assignMode, assignConfig }: EstimateBody,
  estateId: string,
) {
  // Without conditions every target is selected, as a target has to meet all rules and there are
  // none.
  const rules = filterConfig?.conditions ?? []
  const selected = targetsOf(objectType, estateId).filter(target => rules.every(rule => meets(target, rule)))
  // An owner who cannot be found counts as departed, just like one who is disabled.
  const hasLeft = ({ ownerId }: Target) => Boolean(ownerId) && !world.people.find(ownerId)?.enable
  // Mode 2 shares everything among the participants, whoever the owner is. Otherwise a target
  // stays with its active owner, and those without an owner or with a departed one go to their own
  // lists.
  const candidates = (target: Target) => {
    if (assignMode === 2) return assignConfig?.participatingUserIds
    if (!target.ownerId) return assignConfig?.unownedAssignUserIds
    return hasLeft(target) ? assignConfig?.departedAssignUserIds : [target.ownerId]
  }
  // Takes turns by position among all selected targets: with two users, positions 0 to 4 go to the
  // first, second, first, second and first. A target without candidates is left out here but still
  // counts in totalCount.
  const assigned = selected.flatMap((target, index) => {
    const ids = candidates(target) ?? []
    return ids.length ? [{ target, userId: ids[index % ids.length] }] : []
  })
  // The last two counts describe ownership before assignment, so they include targets that have
  // just been given a user.
  return {
    assigned,
    totalCount: selected.length,
    unassignedCount: selected.filter(target => !target.ownerId).length,
    departedCount: selected.filter(hasLeft).length,
  }
}
