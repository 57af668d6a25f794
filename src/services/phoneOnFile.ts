import { fetchCustomerPhoneDetailApi, type CustomerPhone, type VorId } from '@/api/customerApi'
import { splitHiddenPhone } from '@/utils/phone'

/**
 * The customer's number as it is stored now, with its area; nothing if that can't be read. Some users get it with
 * hidden digits: while it fits the `known` number, that one holds.
 */
export async function phoneOnFile(
  vorId: VorId,
  known: string,
  timeout?: number,
): Promise<CustomerPhone | undefined> {
  const { error, data } = await fetchCustomerPhoneDetailApi({ vorId }, { isShowToast: 'none', timeout })
  if (error || !data) return undefined
  const { cusPhone, internationalAreaCode } = data
  const { tel_1, tel_2, tel_3 } = splitHiddenPhone(cusPhone)
  const isKnown = !cusPhone || (tel_2 > 0 && known.startsWith(tel_1) && known.endsWith(tel_3))
  return { cusPhone: isKnown ? known : cusPhone, internationalAreaCode }
}
