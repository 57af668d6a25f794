import type { Entry, View } from '@/composables/pageParts'
import type { ToolbarMenu } from './toolbar/menus'

/** What a tap on the toolbar does; `id` is the menu's type ("remark", "check", or a card's id). */
export interface ToolbarAction extends Entry {
  run(menu: ToolbarMenu): unknown
}

export interface Places {
  /** The customer's header card; the first that applies is taken. */
  header: View
  /** Between header and tabs: counters, reminders. The page sets the spacing. */
  cards: View
  /**
   * `id` "ai" (order 10), "portrait" (20) or "more" (30, shown where one of the first cards applies). Made when
   * first opened, kept alive afterwards; it fills the page's width.
   */
  tabs: View & { text: string }
  /** Small buttons at the end of the strip of tabs, always in view. */
  besideTabs: View
  /** Bars at the bottom edge. */
  bottom: View
  /** Small buttons over the page. */
  floats: View
  /** Sheets and dialogs. They stay mounted, so open them by state or command and load what is heavy when it opens. */
  popups: View
  actions: ToolbarAction
}
