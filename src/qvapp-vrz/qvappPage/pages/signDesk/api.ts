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
