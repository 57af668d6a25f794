import { marketingApi } from '../../util/api'
import { buildFilterRequest, firstFilter } from '../customerList/filter'

const overviewFields = ['allCount', 'myCount', 'offlineCount'] as const

/** Returns the number of customers that the list shows when it opens. */
async function countList(queryType: number) {
  const filter = buildFilterRequest(queryType, firstFilter(queryType, {}, {}), {})
  const { data } = await marketingApi.getReports({ queryType, pageNo: 1, pageSize: 10, ...filter })
  return data?.totalRecords ?? 0
}

/** The customers in each of the lists, by `queryType`. A list that the overview leaves out is counted itself. */
export async function loadCounts(queryTypes: number[]): Promise<Record<number, number>> {
  const { data } = await marketingApi.getOverview()
  const counts = queryTypes.map(
    async queryType =>
      [queryType, data?.[overviewFields[queryType]] ?? (await countList(queryType))] as const,
  )
  return Object.fromEntries(await Promise.all(counts))
}
