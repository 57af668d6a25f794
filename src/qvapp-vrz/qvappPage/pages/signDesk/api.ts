/*
 * Gives the sign-in desk its endpoints: the sign code, the paged sign records, the consultants to
 * choose from and the assignment of a record to one of them. A separate loader adds teams and
 * phone numbers, which tell consultants with the same name apart.
 */
import { fetchTeamPeople } from '@/qvapp-vrz/util/api/manageList'
import { choosableTeams } from '@/qvapp-vrz/util/consultant'
import type { NamedPerson } from '@/utils/namesakes'
import { type VrzPage, vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'

export interface SignRecord {
  signId: string
  avatar?: string
  nickName?: string
  phone?: string
  signTime?: string
  saleId?: string
  saleName?: string
}

const { sale, basic } = vrzServicePrefixes
/**
 * Shared by all these endpoints. A refusal is meant to come back as an answer, so callers have to
 * look at its `code`.
 */
const resolves = { isReject: false }

export const signDeskApi = {
  signCode: vrzEndpoint<string>('POST', '/api/v3/qr/sign-in', resolves),
  signRecordPage: vrzEndpoint<VrzPage<SignRecord> | null>(
    'POST',
    `${sale}/sign/v1/sign-record-page`,
    resolves,
  ),
  signAssign: vrzEndpoint<void>('POST', `${sale}/sign/v1/sign-assign`, resolves),
  getCustomerPage: vrzEndpoint<{ saleId: string; name?: string }[] | null>(
    'GET',
    `${basic}/sale-user/v1/saleusers-clue`,
    resolves,
  ),
}

/** The same consultants with their teams and phone numbers, which `getCustomerPage` lacks. */
export async function loadTeamMembers(estateId: string): Promise<NamedPerson[]> {
  const { data } = await fetchTeamPeople({ estateId }, false)
  // Makes one entry per team and member, so a consultant in two teams appears twice. A missing
  // name becomes an empty string.
  return choosableTeams(data).flatMap(team =>
    team.userSet.map(({ saleId, name = '', phone }) => ({
      userId: saleId,
      userName: name,
      teamName: team.name ?? team.teamName,
      phone,
    })),
  )
}
