/*
 * Builds the sales module's view of an opportunity, from the short list row to the full detail.
 * The small helpers each derive one part, such as the chosen tags, the intent level or the joint
 * purchase group, and are shared by the row, the detail and the form. The detail extends the row,
 * so a change to the row reaches both. All of it is computed from the current data on each call
 * and changes nothing.
 */
import type { CustomerCard, CustomerDetail, JointGroup } from '@/qvapp-vrz/util/api/records'
import type { Customer } from '../../world/customers'
import { estateOf, tenantOf } from '../../world/organisation'
import { people } from '../../world/people'
import { profileFields } from '../../world/profile'
import { intentLevels, knowWays, pathText, tagGroups } from '../../world/sales/catalogue'
import { estateClues } from '../../world/sales/estateClues'
import { jointGroups } from '../../world/sales/jointGroups'
import { opportunities, type Opportunity } from '../../world/sales/opportunities'

/** The customer's tags as groups that hold only the chosen ones. */
export const tagListOf = ({ tags }: Opportunity) =>
  tagGroups
    .map(group => ({
      ...group,
      childrenTags: group.childrenTags
        .filter(tag => tag.tagId in tags)
        .map(tag => ({ ...tag, tagSource: tags[tag.tagId] })),
    }))
    .filter(group => group.childrenTags.length)

/**
 * The customer holds just the beginning of a level's text, so the match is by prefix. The check
 * for an empty level is needed because every text starts with the empty one, which would select
 * the first level.
 */
export const intentLevelOf = ({ intentLevel }: Customer) =>
  intentLevels.find(level => intentLevel && level.fieldValue.startsWith(intentLevel))

/**
 * Master and followers get the same record, and a customer outside any group gets null.
 */
export function jointGroupRecord(customer: Customer): JointGroup | null {
  const group = jointGroups.of(customer)
  const member = ({ oppId, cusId, name }: Customer) => ({ oppId, cusId, name })
  return group
    ? { groupId: group.id, master: member(group.master), follower: group.followers.map(member) }
    : null
}

/** The share of the profile fields that are filled in. */
export const completenessOf = ({ customer, cardNo, address, knowWayId }: Opportunity) => {
  // Yields a fraction from 0 to 1, not a percentage: 5 filled values out of 20 give 0.25. Three
  // values come from the opportunity itself, so the divisor can't be zero.
  const profile = profileFields(customer.estateId).map(field => customer.profile[field.code])
  const values = [cardNo, address, knowWayId, ...profile]
  return values.filter(Boolean).length / values.length
}

/** A row of the sales module's customer lists. */
export function customerCard(one: Opportunity): CustomerCard {
  const { customer } = one
  const stage = opportunities.stageOf(one)
  // The dustbin ends the tie to the consultant.
  const consultant = stage === 2 ? undefined : people.find(customer.consultantId)
  // The master is recognised below by object identity, so the group must hold the same customer
  // object as the opportunity, not a copy.
  const group = jointGroups.of(customer)
  const level = intentLevelOf(customer)
  // The last move is the one that the row explains. Without any move, reason and time are empty
  // and the count is 0.
  const poolMove = one.poolMoves.at(-1)
  return {
    oppId: customer.oppId,
    cusId: customer.cusId,
    estateId: estateOf(customer.estateId)!.moduleId,
    perfectScale: completenessOf(one),
    name: customer.name,
    avatar: customer.avatar.url,
    cusType: one.enterprise ? 1 : 0,
    enterpriseName: one.enterprise?.name ?? '',
    phone: opportunities.phonesOf(one).join(','),
    ifHidePhone: Number(one.hiddenPhone),
    saleId: consultant?.saleId ?? '',
    saleName: consultant?.name ?? '',
    cusStage: stage,
    cusStatus: opportunities.statusOf(one),
    intentLevel: level?.fieldKey ?? null,
    intentLevelDesc: level?.fieldValue ?? '',
    oppType: group ? (group.master === customer ? 'JOINT_MASTER' : 'JOINT_FOLLOWER') : '',
    exemptionLate: !!one.exemption,
    ...opportunities.dueDays(one),
    toppingFlag: Number(one.pinned),
    assignWay: one.assignWay,
    backReason: poolMove?.way ?? '',
    backTime: poolMove?.time ?? '',
    backCount: one.poolMoves.length,
    rubbishReason: one.dustbinMove?.way ?? '',
    latestFollowTime: opportunities.lastFollowTime(one),
    latestVisitTime: customer.lastVisitTime,
    latestAssignTime: one.assignTime,
    tagList: tagListOf(one),
  }
}

export function customerDetail(one: Opportunity): CustomerDetail {
  // The estate and its tenant must both exist. Their `moduleId` is what leaves the server, while
  // lookups use the internal id.
  const estate = estateOf(one.customer.estateId)!
  // Only somebody who came through an online clue has viewed contents.
  const visitor = estateClues.ofEstate(estate.id).find(clue => clue.customer === one.customer)
  return {
    ...customerCard(one),
    tenantId: tenantOf(estate.tenantId)!.moduleId,
    estateId: estate.moduleId,
    knowWay: pathText(knowWays, one.knowWayId),
    jointGroup: jointGroupRecord(one.customer),
    userId: visitor?.id ?? '',
    nickName: visitor?.nickName ?? '',
  }
}
