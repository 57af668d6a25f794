import { getDetailCardConfigs } from '@/api/detailCardApi'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { bySort, checkCardVisibility, type CustomerIds } from './cardVisibility'

/** The tab settles quickly: more cards are not asked about. */
const asked = 3

/** Is there anything to see behind "更多"? */
export async function checkMoreTabAvailable(ids: CustomerIds): Promise<boolean> {
  try {
    const { error, data } = await getDetailCardConfigs({ scene: 'cus_detail_card' })
    if (error) throw error
    const cards = listOf(data).filter(Boolean).sort(bySort).slice(0, asked)
    const seen = await Promise.all(cards.map(card => checkCardVisibility(card, ids)))
    return seen.includes(true)
  } catch (error) {
    reportError('visibility of further cards', error)
    return false
  }
}
