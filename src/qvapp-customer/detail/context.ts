/**
 * The context of the customer page; `composables/pageParts.ts` explains how to add a part. `useDetail()` returns
 *
 *   detail.vorId, detail.vorData, detail.cusInfo      the customer, as loaded and for the header (state.ts)
 *   detail.customerId, .pankeId, .thirdId             its ids in the badge, review and second-module services
 *   detail.commands.refreshCustomerDetail()           the page's commands (commands.ts)
 *   await detail.commands.openApplyEditPopup()        whether the user may edit this customer; components used on
 *                                                     several pages call `useApplyEdit()` instead
 *
 * `detailParts.ts` lists the places.
 */
import { reactive, toRefs } from 'vue'
import { createFrame, definePageContext, type Frame } from '@/composables/pageParts'
import type { Commands } from './commands'
import type { Places } from './detailParts'
import { createState, type DetailState } from './state'

export type CustomerDetail = DetailState & Frame<Places, Commands>

export const [provideDetail, useDetail] = definePageContext(
  'customer page',
  () =>
    reactive({ ...toRefs(createState()), ...createFrame<Places, Commands>() }) as unknown as CustomerDetail,
)
