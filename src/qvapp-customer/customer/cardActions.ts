/** What the card's actions leave for the lists behind them. */
import type { CardFieldConfig, CopyField, CustomerTag } from '@/api/customerApi'
import { reportError } from '@/platform/log'
import { pageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { isRecord } from '@/utils/looseFields'

const avatarKey = 'QV_CUSTOMER_LIST_PENDING_AVATAR_REFRESH'

/** The route under which a customer is pinned as an entrance. */
export const customerDetailPath = (customerId: string) =>
  pageUrl('/qvapp-customer/detail/index', { id: customerId })

/** The customer's picture may change before the list shows again. */
export function markAvatarRefresh(customerId: string) {
  try {
    storage.set(avatarKey, { customerId, time: Date.now() })
  } catch (error) {
    reportError('avatar mark', error)
  }
}

/** The customer marked last, once. */
export function takeAvatarRefresh(): string {
  try {
    const mark = storage.get(avatarKey)
    if (mark !== undefined) storage.remove(avatarKey)
    return isRecord(mark) ? String(mark.customerId ?? '') : ''
  } catch (error) {
    reportError('avatar mark', error)
    return ''
  }
}

/** The customer's name and the fields that the cards show, ready to be copied. */
export function describeCustomer(
  { id, value, tags }: { id: string; value: string; tags: CustomerTag[] },
  cardConfig: readonly CardFieldConfig[],
): CopyField[] {
  const fields = cardConfig.filter(({ show, cardValue }) => show && !['name', 'cus_name'].includes(cardValue))
  return [
    { id, fieldCode: 'name', fieldName: '客户名', fieldValue: value, hasShow: 1 },
    ...fields.map(({ fieldId = '', cardName }) => ({
      id: fieldId,
      fieldCode: '',
      fieldName: cardName,
      fieldValue: tags.find(({ tagName }) => tagName === cardName)?.tagValue || '-',
      hasShow: 1,
    })),
  ]
}
