/*
 * Holds the rules of the visit list that need no state: which filters exist, what they send, and
 * where a row leads. The values picked in the filters from `visitFilters` come back by key in
 * `visitListQuery`, so a renamed key has to change in both. `visitRoute` leaves the navigation to
 * its caller, who must heed `needsCheck` before opening the route.
 */
import dayjs from 'dayjs'
import type { SaleTeam, TeamMember } from '@/qvapp-vrz/util/api/records'
import type { VisitListItem } from '@/qvapp-vrz/util/api/visitRecords'
import { VisitStatus } from '@/qvapp-vrz/util/visitStatus'
import type { FilterDescriptor, FilterValues } from '../../components/selects'
import { formUrl } from '../../util/routes'

export interface TeamUsers {
  team?: SaleTeam[] | null
  userSet?: TeamMember[] | null
}

/**
 * Missing lists give no options, so the filters can be drawn before the staff are loaded.
 */
const memberOptions = (members?: TeamMember[] | null) =>
  (members ?? []).map(({ saleId, name }) => ({ id: saleId, label: name ?? '' }))

/**
 * The 'team ' prefix keeps a team's id from coinciding with a consultant's in the same tree.
 * Consultants outside the teams follow as plain entries beside them.
 */
export const visitFilters = (consultants?: TeamUsers, deskStaff?: TeamUsers): FilterDescriptor[] => [
  { key: 'date', type: 'date', name: '日期' },
  {
    key: 'firstVisit',
    type: 'select',
    name: '到访状态',
    list: [
      { id: '-1', label: '全部' },
      { id: '0', label: '首访' },
      { id: '1', label: '复访' },
    ],
  },
  {
    key: 'saleIds',
    type: 'tree',
    name: '接待顾问',
    list: [
      ...(consultants?.team ?? []).map(team => ({
        id: `team ${team.saleTeamId}`,
        label: team.name ?? '',
        child: memberOptions(team.userSet),
      })),
      ...memberOptions(consultants?.userSet),
    ],
  },
  { key: 'investorSaleIds', type: 'selects', name: '咨客员', list: memberOptions(deskStaff?.userSet) },
  {
    key: 'registerAway',
    type: 'select',
    name: '登记方式',
    list: [{ id: '', label: '全部' }, ...['手动登记', '渠道带看', '自助登记'].map(id => ({ id, label: id }))],
  },
]

/** A search replaces all filters. */
export function visitListQuery(status: string[], filters: FilterValues, search?: Record<string, string>) {
  if (search) return { status, mark: 0, registerAway: '', ...search }
  // A single day serves as both ends: ['2024-05-06'] runs from 00:00 to 23:59:59.999 that day.
  // Without a date, `first` is undefined and no time bounds are sent.
  const [first, last = first] = filters.date ?? []
  return {
    status,
    mark: 0,
    registerAway: filters.registerAway?.[0] ?? '',
    firstVisit: filters.firstVisit?.[0] ?? '',
    saleIds: filters.saleIds ?? [],
    investorSaleIds: filters.investorSaleIds ?? [],
    ...(first && { startTime: dayjs(first).valueOf(), endTime: dayjs(last).valueOf() + 86_400_000 - 1 }),
  }
}

/** A pending record is edited, after the matching checks unless its number is masked; all others are read. */
export function visitRoute(row: VisitListItem, tabId: string) {
  const { phone, visitId, oppId, repId } = row
  const base = { phone, ...(row.sameHiddenPhoneMatch && { sameHiddenPhoneMatch: true, oppId }) }
  // `Number` lets a status of '0' count the same as 0.
  if (Number(row.status) !== VisitStatus.pending)
    return {
      url: formUrl({ ...base, pageType: 'detail', visitId, status: tabId === '3' ? 3 : undefined }),
      needsCheck: false,
    }
  // `base` carries `oppId` only for a hidden-phone match. The later spread adds it, with `repId`,
  // for a row whose number is hidden, and replaces the earlier value.
  const url = formUrl({
    ...base,
    saleId: row.saleId || undefined,
    // A hidden number alone doesn't lead back to the customer whom the desk has picked.
    ...(row.ifHidePhone && { repId, oppId: oppId || undefined }),
    pageType: 'edit',
    visitId,
  })
  return { url, needsCheck: !row.ifHidePhone }
}
