import { ref } from 'vue'
import { promiseTimeout } from '@vueuse/core'
import { useLoad } from '@/composables/useLoad'
import { usePagedList, type PagedRecord } from '@/composables/usePagedList'
import { useSubmit } from '@/composables/useSubmit'
import { useEvent } from '@/platform/events'
import { dropNullRecords } from '@/qv-base/http/dataOf'
import {
  getGoldenQuotePage,
  getTodayUpdateTotal,
  goldenStatusCodes,
  likeStatusCodes,
  rateGoldenQuotes,
  updateGoldenStatus,
  type GoldenFilter,
  type GoldenQuote,
} from './api/goldenQuotes'
import { useGoldenTabs } from './useGoldenTabs'
import { operateAll } from './utils/actions'

const flightMs = 250
const { pending, adopted, eliminated } = goldenStatusCodes

/** The square's quotes and the decisions on them: a manager adopts or eliminates, a consultant rates. */
export function useGoldenSquare(isManager: boolean) {
  const { tabs, getGoldenSquareTab } = useGoldenTabs()
  /** Since the list was loaded. The server may go on listing and counting them, or not. */
  const decided = new Set<string>()
  const quotes: PagedRecord<GoldenQuote, GoldenFilter> = usePagedList<GoldenQuote, GoldenFilter>(
    async query => {
      // An empty stack shows the failure itself.
      const page = await getGoldenQuotePage(query, quotes.list.length ? undefined : { isShowToast: 'none' })
      // As null entries they still count as sent, so that the next page is asked for.
      const content = page.content.map(quote => (decided.has(quote.id) ? null! : quote))
      return {
        content: dropNullRecords(content),
        total: decided.size ? quotes.total : page.total,
        totalPages: Math.ceil(Number(page.total) / query.size),
      }
    },
    {
      params: () => ({
        goldenType: tabs.goldenTabValue,
        goldenScene: tabs.sceneTabValue,
        ...(isManager ? { userType: 1, goldenStatus: pending } : { userType: 2 }),
      }),
    },
  )
  useEvent('goldenRatingsCleared', () => void getList())
  const today = useLoad(getTodayUpdateTotal)
  const firstLoading = ref(true)
  const cardFlyKey = ref(0)

  function getList() {
    cardFlyKey.value++
    decided.clear()
    return quotes.reset()
  }

  async function init() {
    firstLoading.value = true
    void today.load()
    await getGoldenSquareTab()
    await getList()
    firstLoading.value = false
  }

  /** Quotes leave the list only once the server has them; after a failure the card returns. */
  const { submit: decide, busy } = useSubmit(async (items: GoldenQuote[], isGood: boolean) => {
    const ids = items.map(({ id }) => id)
    const request = isManager
      ? updateGoldenStatus(ids, isGood ? adopted : eliminated)
      : rateGoldenQuotes(ids, isGood ? likeStatusCodes.liked : likeStatusCodes.disliked)
    try {
      await Promise.all([request, promiseTimeout(flightMs)])
      ids.forEach(id => decided.add(id))
      ids.forEach(id => quotes.remove(id))
      return true
    } finally {
      for (const item of items) item.x = item.y = 0
      cardFlyKey.value++
    }
  })

  const { submit: decideAll } = useSubmit((title: string, isGood: boolean) =>
    operateAll('金句广场', quotes, title, {
      type: tabs.goldenTabValue,
      scene: tabs.sceneTabValue,
      currentStatus: pending,
      afterStatus: isGood ? adopted : eliminated,
    }),
  )

  return { tabs, quotes, today, firstLoading, cardFlyKey, busy, getList, init, decide, decideAll }
}
