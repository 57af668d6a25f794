/**
 * The context of the customer page; `composables/pageParts.ts` explains the frame. `useDetail()` returns
 *
 *   detail.vorId, detail.vorData                      the customer (state.ts)
 *   detail.customerId, .pankeId, .thirdId             its ids in the badge, review and second-module services
 *   detail.commands.refreshCustomerDetail()           the page's commands (commands.ts)
 *   await detail.commands.openApplyEditPopup()        whether the user may edit this customer; components used on
 *                                                     several pages call `useApplyEdit()` instead
 *   detail.loaded.on(listener)                        the moments below
 *
 * `places.ts` lists the places. A part returns the commands that it offers, and is listed in `setUpDetail.ts`.
 */
import { reactive, toRefs } from 'vue'
import { createEventHook } from '@vueuse/core'
import { createFrame, definePageContext, type Frame } from '@/composables/pageParts'
import type { Commands } from './commands'
import type { Places } from './places'
import { createState, type DetailState } from './state'

const createMoments = () => ({
  /** Once, when the user's permissions are known and the record has been requested. */
  opened: createEventHook(),
  /** After each load of the record, with `{ isReread: true }` when the page has read again by itself. */
  loaded: createEventHook(),
  /** On each show of the page, unless the customer could not be loaded. True from the second one on. */
  shown: createEventHook<boolean>(),
})

export type CustomerDetail = DetailState & ReturnType<typeof createMoments> & Frame<Places, Commands>

export const [provideDetail, useDetail] = definePageContext(
  'customer page',
  () =>
    reactive({
      ...toRefs(createState()),
      ...createMoments(),
      ...createFrame<Places, Commands>(),
    }) as unknown as CustomerDetail,
)

export const definePart = <Offered extends Partial<Commands>>(setup: (detail: CustomerDetail) => Offered) =>
  setup
