import { markRaw, shallowReactive, type Component } from 'vue'

/** What a part of a page puts into one of the page's places. */
export interface Entry {
  id: string
  /** Smaller comes first; 50 when absent. */
  order?: number
  /** Read again whenever what it reads changes. */
  when?(): boolean
}
export interface View extends Entry {
  view: Component
  /** Props, listeners (`onRefresh`) and `ref`, read again whenever what they read changes. */
  props?(): Record<string, unknown>
}

/** The places of one page; each keeps its entries in their order. */
export function createPlaces<Places extends object>() {
  const entries = new Map<keyof Places, Entry[]>()
  const at = (place: keyof Places) => {
    if (!entries.has(place)) entries.set(place, shallowReactive([]))
    return entries.get(place)!
  }
  return {
    add<P extends keyof Places>(place: P, entry: Places[P] & Entry) {
      const list = at(place)
      const order = entry.order ?? 50
      const next = list.findIndex(other => (other.order ?? 50) > order)
      list.splice(next < 0 ? list.length : next, 0, markRaw(entry))
    },
    /** Those that apply now. */
    placed: <P extends keyof Places>(place: P) =>
      at(place).filter(({ when }) => !when || when()) as Places[P][],
  }
}
