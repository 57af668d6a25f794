import { reactive, shallowRef } from 'vue'
import type { CardStatRequest, StatPage } from '@/api/vureDir'
import { useLoad } from '@/composables/useLoad'
import { usePagedList } from '@/composables/usePagedList'
import { onPageLoad, onReachBottom } from '@/platform/pages'
import { dataOf } from '@/qv-base/http/dataOf'
import type { ServiceAnswer } from '@/qv-base/http/serviceRequest'
import { getOrgSelection, setOrgSelection, type OrgSelection } from '@/services/vureDirStorage'
import { analyticsEvents } from '@/utils/qt-analytics'
import { loadDefaultOrgSelection, noProjects } from '../utils/defaults'
import { rowsOf } from '../utils/rows'
import { usePeriod } from '../utils/usePeriod'

interface ScopeOptions {
  /** Runs when the page opens and when another period or organisation is chosen. */
  load(): unknown
  level?: 'topOrg' | 'endOrg'
  /** The usage event of an organisation change. */
  orgEvent?: string
}

/** A detail page's period and organisation. It starts from the board's; only the period is written back. */
export function useCardDetail({ load, level = 'endOrg', orgEvent }: ScopeOptions) {
  const org = shallowRef(getOrgSelection())
  // On a new day everything on show is loaded again in place.
  const period = usePeriod(({ isNewDay }) => isNewDay || load())
  onPageLoad(() => void load())

  let defaultOrg: Promise<OrgSelection> | undefined
  async function statRequest(): Promise<CardStatRequest> {
    if (!org.value[level]?.length) {
      // Totals and list ask for it together.
      defaultOrg ??= loadDefaultOrgSelection().finally(() => (defaultOrg = undefined))
      const selection = await defaultOrg
      if (!org.value[level]?.length) setOrgSelection((org.value = selection))
    }
    const orgNodes = org.value[level]
    if (!orgNodes?.length) throw noProjects
    return { orgNodes, ...period.range }
  }

  function changeOrgConfirm(selection: OrgSelection) {
    org.value = selection
    load()
    if (orgEvent) analyticsEvents.VureDir[orgEvent]()
  }

  return reactive({ org, period, statRequest, changeOrgConfirm })
}

export type CardDetail = ReturnType<typeof useCardDetail>

interface ListOptions<Row> {
  orgEvent: string
  totals?(request: CardStatRequest): Promise<unknown>
  page(
    request: CardStatRequest & { page: number; pageSize: number },
  ): Promise<ServiceAnswer<Row[] | StatPage<Row>>>
}

/** A detail page with totals and a paged list. The list appears after the totals, whether they failed or not. */
export function usePagedDetail<Row>(options: ListOptions<Row>) {
  const detail = useCardDetail({ load: () => getList(totals.load), orgEvent: options.orgEvent })
  const totals = useLoad(
    async () => (dataOf(await options.totals!(await detail.statRequest())) ?? {}) as Record<string, number>,
  )
  let totalsLoaded: Promise<unknown> | undefined

  const record = usePagedList<Row>(
    async ({ page, size }) => {
      const request = async () => options.page({ ...(await detail.statRequest()), page, pageSize: size })
      const [answer] = await Promise.all([request(), totalsLoaded])
      const data = dataOf(answer)
      return Array.isArray(data)
        ? { content: data, hasMore: false }
        : { content: rowsOf(data), total: data?.total }
    },
    { size: 20 },
  )
  onReachBottom(() => void record.loadMore())

  /** The totals stay until the new ones arrive, unless they belong to another period or organisation. */
  function getList(askTotals = totals.refresh): Promise<boolean> {
    if (options.totals) totalsLoaded = askTotals()
    return record.reset()
  }

  return { detail, totals, record, getList }
}
