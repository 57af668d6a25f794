import type { CustomerPhone } from '@/api/customerApi'
import { getCluePage } from '@/qvapp-customer/clue/api'
import { phoneOnFile } from '@/services/phoneOnFile'
import { sameId } from '@/utils/ids'
import { lacksArea } from '@/utils/phoneWay'
import type { MyTaskItem } from './taskRecords'

/** The number of an item's customer or clue as it is stored now, with its area, which the items themselves lack. */
export async function readItemPhone(item: MyTaskItem): Promise<CustomerPhone | undefined> {
  const { customerPhone, vorId, clueId } = item
  if (vorId) return phoneOnFile(vorId, customerPhone)
  if (!lacksArea(customerPhone)) return undefined
  try {
    const { data } = await getCluePage({ keyword: customerPhone, page: 1, size: 20 })
    const clue = data?.content?.find(({ id }) => sameId(id, clueId))
    return { cusPhone: clue?.cluePhone, internationalAreaCode: clue?.internationalAreaCode }
  } catch {
    return undefined
  }
}
