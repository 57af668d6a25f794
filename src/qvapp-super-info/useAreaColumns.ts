import { ref } from 'vue'
import { getAreaList, type Area } from '@/api/area'

/** Provinces, cities and districts; each column follows the choice to its left. */
export function useAreaColumns() {
  const columns = ref<Area[][]>([[], [], []])
  const chosen = ref<(string | undefined)[]>([])
  const cache = new Map<string, Area[]>()

  async function childrenOf(column: number, parentId: string | number) {
    const key = `${column}/${parentId}`
    if (!cache.has(key)) {
      const { error, data } = await getAreaList({ level: (column + 1) as 1 | 2 | 3, partentId: parentId })
      if (!error) cache.set(key, Array.isArray(data) ? data : [])
    }
    return cache.get(key) ?? []
  }

  /** Empties the columns from `column` on, so that none shows the areas of another parent, and refills them. */
  async function fill(column: number) {
    if (column > 2) return
    columns.value.fill([], column)
    chosen.value = chosen.value.slice(0, column)
    const parentId = column ? chosen.value[column - 1] : 1
    if (parentId === undefined) return
    const areas = await childrenOf(column, parentId)
    if (column && chosen.value[column - 1] !== parentId) return
    columns.value[column] = areas
    chosen.value[column] = areas[0]?.id
    await fill(column + 1)
  }

  function turn(ids: (string | undefined)[]) {
    const moved = ids.findIndex((id, column) => id !== undefined && id !== chosen.value[column])
    if (moved < 0) return
    chosen.value[moved] = ids[moved]
    return fill(moved + 1)
  }

  const name = () =>
    columns.value
      .map((areas, column) => areas.find(area => area.id === chosen.value[column])?.cname ?? '')
      .join('-')
  return { columns, chosen, load: () => fill(0), turn, name }
}
