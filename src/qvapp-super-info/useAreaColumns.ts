import { ref } from 'vue'
import { getAreaList, type Area } from '@/api/area'

/** Provinces, cities and districts; each column follows the choice to its left. */
export function useAreaColumns() {
  const columns = ref<Area[][]>([[], [], []])
  const chosen = ref<(string | undefined)[]>([])
  const cache = new Map<string, Area[]>()

  /** Returns undefined when the request failed. */
  async function childrenOf(column: number, parentId: string | number) {
    const key = `${column}/${parentId}`
    if (!cache.has(key)) {
      const { error, data } = await getAreaList({ level: (column + 1) as 1 | 2 | 3, partentId: parentId })
      if (!error) cache.set(key, Array.isArray(data) ? data : [])
    }
    return cache.get(key)
  }

  /** The newest run of `fill`; resolves to whether every column has loaded. */
  let filling: Promise<boolean> | undefined
  let newest = 0
  let failedColumn = 0

  /** Empties the columns from `column` on, so that none shows the areas of another parent, and refills them. */
  const fill = (column: number) => (filling = refill(column, ++newest))
  async function refill(column: number, own: number): Promise<boolean> {
    columns.value.fill([], column)
    chosen.value = chosen.value.slice(0, column)
    for (; column <= 2; column++) {
      const parentId = column ? chosen.value[column - 1] : 1
      if (parentId === undefined) break
      const areas = await childrenOf(column, parentId)
      if (own !== newest) return filling!
      if (!areas) {
        failedColumn = column
        return false
      }
      columns.value[column] = areas
      chosen.value[column] = areas[0]?.id
    }
    return true
  }

  function turn(ids: (string | undefined)[]) {
    const moved = ids.findIndex((id, column) => id !== undefined && id !== chosen.value[column])
    if (moved < 0) return filling
    chosen.value[moved] = ids[moved]
    return fill(moved + 1)
  }

  /** Takes the wheels' position and waits for its areas; those that failed to load are requested once more. */
  const complete = async (ids: (string | undefined)[] = []) => (await turn(ids)) || fill(failedColumn)

  const name = () =>
    columns.value
      .map((areas, column) => areas.find(area => area.id === chosen.value[column])?.cname ?? '')
      .join('-')
  return { columns, chosen, load: () => fill(0), turn, complete, name }
}
