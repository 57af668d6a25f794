import { markRaw, shallowReactive, type Component } from 'vue'
import type { VoiceDetail } from './context'

export interface Entry {
  id: string
  /** Smaller comes first; 50 when absent. */
  order?: number
  /** Read again whenever what it reads changes. */
  when?(): boolean
}
/** A component; it takes the context, no props. */
export interface View extends Entry {
  view: Component
}
export interface Action extends Entry {
  icon: string
  text: string
  run(): unknown
}

/** A source that loads or looks in its own way; the first that applies is taken. */
export interface Kind extends Entry {
  /** In place of loading a recording, once: what follows the permissions when the page opens. */
  init?(): Promise<unknown>
  /** In place of asking for the record, its transcript and cards, also after a switch; answers whether it loaded. */
  load?(): Promise<boolean>
  /** In place of header, tabs and their content; the player stays. */
  body?: Component
  /** In place of everything, the navigation bar included. Then nothing is loaded by the page. */
  page?: Component
}

export interface Places {
  /** Entries of the menu at the top right. */
  menu: Action
  /** Between header and tabs: the customer, reminders. */
  cards: View
  /** What a tab shows: 0 "原文", 1 "总结". The first that applies is taken. */
  tabs: View & { tab: 0 | 1 }
  /** Rows over the transcript, inside its tab. */
  tools: View
  /** Small round buttons over the page, above the player. */
  floats: View
  /** Sheets and dialogs. They stay mounted, so open them by state or command and load what is heavy when it opens. */
  popups: View
  kinds: Kind
}

export const definePart = (setup: (detail: VoiceDetail) => void) => setup

export function createPlaces() {
  const entries = new Map<keyof Places, Entry[]>()
  const at = (place: keyof Places) => {
    if (!entries.has(place)) entries.set(place, shallowReactive([]))
    return entries.get(place)!
  }
  return {
    add<P extends keyof Places>(place: P, entry: Places[P]) {
      const list = at(place)
      const order = entry.order ?? 50
      const next = list.findIndex(other => (other.order ?? 50) > order)
      list.splice(next < 0 ? list.length : next, 0, markRaw(entry))
    },
    placed: <P extends keyof Places>(place: P) =>
      at(place).filter(({ when }) => !when || when()) as Places[P][],
  }
}
