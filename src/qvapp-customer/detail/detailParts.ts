import { reactive } from 'vue'
import type { Entry, View } from '@/composables/pagePlaces'
import type { CustomerDetail } from './context'
import type { ToolbarMenu } from './toolbar/menus'

/** What a tap on the toolbar does; `id` is the menu's type ("remark", "check", or a card's id). */
export interface ToolbarAction extends Entry {
  run(menu: ToolbarMenu): unknown
}

export interface Places {
  /** The customer's header card; the first that applies is taken. */
  header: View
  /** Between header and tabs: counters, reminders. The page keeps the distances around them and the header. */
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

export type DetailPart = (detail: CustomerDetail) => void
export const definePart = (setup: DetailPart) => setup

/** A popup that is made when it first opens. */
export function addPopup(detail: CustomerDetail, { id, view, props }: View) {
  const popup = reactive({ visible: false, isWanted: false })
  detail.add('popups', {
    id,
    view,
    when: () => popup.isWanted,
    props: () => ({
      ...props?.(),
      visible: popup.visible,
      'onUpdate:visible': (now: boolean) => (popup.visible = now),
    }),
  })
  return { open: () => void (popup.visible = popup.isWanted = true) }
}
