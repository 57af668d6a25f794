import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { isMaskedPhone } from '@/qvapp-vrz/components/customFromItem/phoneRows'
import { visitorName } from '@/qvapp-vrz/util/visitStatus'
import { formatDate } from '@/utils/date'
import { visitFormToPayload } from '../../util/fields'
import type { DeskQuery } from '../../util/routes'
import { standsForVisit, type VisitState } from './visitState'

export interface ChannelJudgement {
  type: 'valid' | 'invalid'
  /** The reason; may be empty. */
  input: string
}

export type VisitRecord = Record<string, any>

export function buildVisitRecord(
  state: VisitState,
  groups: readonly CustomFieldGroup[],
  project: { tenantId?: string; estateId?: string },
): VisitRecord {
  const { options, repInfo } = state
  const sale = standsForVisit(state.saleInfo) ? state.saleInfo : {}
  const { tags = state.tags.flatMap(group => group.childrenTags ?? []), ...columns } =
    visitFormToPayload(groups)
  const form = { ...state.form, ...columns }
  const name = visitorName({ remarkName: form.name, phone: options.phone })
  return {
    ...project,
    saleId: sale.id ?? '',
    saleName: sale.name,
    salePhone: sale.phone,
    sourceChannel: repInfo?.sourceChannel,
    repTime: repInfo?.repTime,
    // The customer whom the desk has picked for a masked number.
    oppId: options.oppId || state.userOppId,
    ...form,
    // The list replaces the stored one, so an empty one is sent only when the user has emptied it.
    tags: !state.lacksStoredTags && (tags.length || state.tags.length) ? tags : undefined,
    name,
    remarkName: name,
    allotTime: form.allotTime || formatDate(Date.now()),
    phone: options.phone,
    // Empty, or a stored draft would keep the report that the desk has set aside.
    repId: options.repId ?? (options.isNatural ? '' : undefined),
    visitId: options.visitId ?? '',
    ifDuty: Number(state.isShowYiwu),
  }
}

export const submitRecord = (
  record: VisitRecord,
  options: DeskQuery,
  judgement?: ChannelJudgement,
): VisitRecord => ({
  ...record,
  ...(judgement && { ifEffective: Number(judgement.type === 'valid'), effectiveReason: judgement.input }),
  ...(options.sameHiddenPhoneMatch && {
    sameHiddenPhoneMatch: true,
    repId: options.codeRepID || options.repId,
    oppId: options.oppId,
  }),
})

/** A draft with a whole number is not tied to its agent yet; `tempRepId` remembers the report. */
export function draftRecord(record: VisitRecord, options: DeskQuery): VisitRecord {
  const draft: VisitRecord = { ...record, tempRepId: record.repId }
  if (!isMaskedPhone(record.phone) && !options.isNatural)
    for (const key of ['agentChannel', 'agentId', 'agentName', 'agentPhone', 'repId']) delete draft[key]
  if (options.sameHiddenPhoneMatch)
    Object.assign(draft, { sameHiddenPhoneMatch: true, repId: options.codeRepID, oppId: options.oppId })
  return draft
}
