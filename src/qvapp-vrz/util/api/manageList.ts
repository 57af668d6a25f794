/** The managers' customer, clue and team lists. Every request resolves on failure too: test its `code`. */
import { type VrzPage, vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { CustomerCard, SaleTeam, TeamMember } from './records'

/** Beside the paging fields it holds one count for each status chip of the list. */
export type ManageListPage = VrzPage<CustomerCard> & Record<string, any>

export interface TeamPeople {
  team?: SaleTeam[] | null
  /** The consultants without a team. */
  userSet?: TeamMember[] | null
}

const crm = vrzServicePrefixes.vazavivCrm
const app = `${crm}/crm/customer-center/app/v1`
// The lists show their own loading state: a loading layer would wipe the toast of the action before a refresh.
const options = { isReject: false }
const list = (url: string) => vrzEndpoint<ManageListPage>('POST', url, options)

export const fetchManageCustomers = list(`${app}/manage`)
export const fetchManagePublicCustomers = list(`${app}/manage/pub`)
export const fetchManageRubbishCustomers = list(`${app}/manage-rubbish`)
export const fetchClueClientPage = list(`${crm}/estate-clue/v1/client-page`)
export const fetchTeamList = list('/api/v3/get-team-list')
export const fetchTeamPublicCustomers = list('/api/v3/get-team-public-list')

/** The code with which `fetchClueClientItem` says that the clue is no longer the user's. */
export const clueGoneCode = 'C1300001'

export const fetchClueClientItem = vrzEndpoint<CustomerCard, { estateId: string; estateClueId: string }>(
  'GET',
  `${crm}/estate-clue/v1/client-page-item`,
  options,
)

export const fetchTeamPeople = (params: { estateId: string; searchKey?: string }, isShowLoading = true) =>
  vrzRequest<TeamPeople>('/api/v3/get-team-people', 'GET', params, false, isShowLoading)

export const fetchChannelReportStatAuth = vrzEndpoint<boolean>(
  'GET',
  `${crm}/crm/salesetting/v1/sales-manager/channel-report-stat-auth`,
  { isReject: false },
)

export const fetchTeamSearchCounts = vrzEndpoint<
  Record<'cusCount' | 'publicCount', number>,
  { keyword: string }
>('POST', '/api/v3/getCountTdjlt')

export const fetchTeamAddCusBtnState = vrzEndpoint<boolean>(
  'GET',
  `${crm}/crm/salesetting/v1/team-manager/add-cus-btn-state`,
  { ...options, isShowLoading: true },
)
