/*
 * Describes three lists of customers by the key of their kind. A page can look up the title, card
 * type, hint and request together, without branching on the kind.
 */
import type { CardType } from '@/qvapp-vrz/composables/useCustomerCard'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'

/**
 * The requests share the type of `expiredCus`, so a caller can use each of them in the same way.
 */
export interface OverdueKind {
  title: string
  cardType: CardType
  hint: string
  request: typeof customerCenterApi.expiredCus
}

/** A consultant's lists of customers who need attention, by `overdueType`. */
export const overdueKinds = {
  overdue: {
    title: '即将回收客户',
    cardType: 'soonToRecycle',
    hint: '客户即将回收到公客池，请及时跟进',
    request: customerCenterApi.expiredCus,
  },
  follow: {
    title: '待跟进客户',
    cardType: 'toBeFollowed',
    hint: '已到设定的客户跟进时间，请及时跟进',
    request: customerCenterApi.followCus,
  },
  futureOverdue: {
    title: '即将逾期客户',
    cardType: 'soonToExpire',
    hint: '客户即将逾期，请及时跟进',
    request: customerCenterApi.waitExpiredCus,
  },
} satisfies Record<string, OverdueKind>

/**
 * `satisfies` keeps the literal keys, so this is a union of three names and grows with each new
 * entry.
 */
export type OverdueType = keyof typeof overdueKinds
