/*
 * Covers the module's messages: paged lists, unread counts, read marks and the address of the
 * good-news poster. A `sendId` from a list is what marks that one message as read and what picks
 * its poster. Trigger lists narrow a page, a count or a read mark to certain kinds of event.
 */
import { vrzEndpoint, type VrzPage, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import { buildSubAppUrl } from '../http'
import type { Id } from '../utils/storage'

export interface MessageRecord {
  sendId: Id
  sendTitle?: string
  sendMsg?: string
  sendTime?: string
  /** 1 once it is read. */
  readFlag?: number
  /** The kind of event that sent it. */
  sendTrigger: number
  appJumpUrl?: string
}

export interface TransactionMessage {
  msgSendId: Id
  applyId: Id
  /** 40 pre-order, 50 subscription, 60 signing. */
  detailApplyType: number
  saleName?: string
  /** 0 pending, 1 approved, 2 rejected, 3 withdrawn. */
  auditingStatus: number
  /**
   * The lists here may be null or absent, and so may the phones inside a customer.
   */
  details?: { houseName?: string }[] | null
  customers?: { name?: string; phones?: string[] | null }[] | null
  sendTime?: string
  readFlag?: number
}

type Paging = { pageNo: number; pageSize: number; keyword?: string }
/**
 * May be left out, so passing an empty object still satisfies the type.
 */
type Triggers = { sendTrigger?: number[] }

const { sale, vazavivCrm } = vrzServicePrefixes

/**
 * A single message is marked by `sendId`, through v1 or v2; the entry page uses v2 and the
 * good-news popup v1. The bulk marks take no message id.
 */
export const subAppMessageApi = {
  msgCenter: vrzEndpoint<VrzPage<MessageRecord>, Paging & Triggers>('POST', `${sale}/jiguang/v3/msg-center`),
  msgAppRead: vrzEndpoint<unknown, { sendId: Id; type?: 'startAPP' }>('GET', `${sale}/jiguang/v1/msg-read`),
  msgAppReadV2: vrzEndpoint<unknown, { sendId: Id }>('GET', `${sale}/jiguang/v2/msg-read`),
  msgAppAllRead: () => vrzRequest(`${sale}/jiguang/v1/all-read-im`),
  msgAppAllReadByTrigger: vrzEndpoint<unknown, Triggers>('POST', `${sale}/jiguang/v2/all-read-by-trigger`),
  getMesCount: vrzEndpoint<number | string | null, Triggers>('POST', `${sale}/jiguang/v1/msg-center-count`),
  // Takes no triggers, and its count is a number or null, whereas `getMesCount` may also answer
  // with text.
  getNoMesCount: () => vrzRequest<number | null>('/msg/get-read-num'),
  getDealApplyPage: vrzEndpoint<
    VrzPage<TransactionMessage>,
    Paging & { estateId: string; auditingStatus?: string }
  >('POST', `${vazavivCrm}/deal/apply/v1/app/deal-apply-page`),
}

/**
 * Gives an address and sends nothing, so the popup can load the poster as a picture. The id is
 * encoded, since a character such as `&` would otherwise end the parameter.
 */
export const goodNewsPosterUrl = (sendId: Id) =>
  buildSubAppUrl(`/api/v1/happy-newspaper.png?sendId=${encodeURIComponent(sendId)}`)
