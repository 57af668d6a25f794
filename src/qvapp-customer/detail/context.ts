/**
 * What everything on the customer's page shares. Composables and components never import one another: each takes
 * `useDetail()` and finds there
 *
 *   detail.vorId, detail.vorData, detail.cusInfo      the customer, as loaded and for the header (state.ts)
 *   detail.customerId, .pankeId, .thirdId             the customer in the badge, review and second-module services
 *   detail.commands.refreshCustomerDetail()           what one offers to all others (commands.ts)
 *   await detail.commands.openApplyEditPopup()        may the user change this customer? Components of several
 *                                                     pages ask `useApplyEdit()` instead
 *
 * To add something to the page, put a file into `parts/`. Nobody registers it. It runs once, in the set-up of the
 * page, so that `useEvent`, `usePoll` and the page's hooks work in it:
 *
 *   // parts/memo.ts
 *   export default definePart(detail => {
 *     const { open } = addPopup(detail, {
 *       id: 'memo',
 *       view: defineAsyncComponent(() => import('@/qvapp-customer/components/RemarkPopup.vue')),
 *       props: () => ({ vorId: detail.vorId }),
 *     })
 *     detail.offer({ openMemo: open })                                     // a command for all
 *     detail.add('actions', { id: 'remark', run: open })                   // a tap on that menu of the toolbar
 *   })
 *   declare module '../commands' { interface Commands { openMemo?(): void } }
 *
 * A dev server that runs already finds a new part after `touch setUpParts.ts`.
 *
 * `detailParts.ts` describes the places, `commands.ts` what the page itself calls when a part offers it, among it
 * the steps of loading that have to come in a fixed order.
 */
import { getCurrentInstance, inject, markRaw, provide, reactive, toRefs, type InjectionKey } from 'vue'
import { createPlaces } from '@/composables/pagePlaces'
import type { Commands } from './commands'
import type { Places } from './detailParts'
import { createState, type DetailState } from './state'

interface Frame {
  readonly commands: Commands
  offer(commands: Partial<Commands>): void
  add<P extends keyof Places>(place: P, entry: Places[P]): void
  /** The entries of a place that apply now, in their order. */
  placed<P extends keyof Places>(place: P): Places[P][]
}
export type CustomerDetail = DetailState & Frame

const key: InjectionKey<CustomerDetail> = Symbol('customer detail')
/** A component does not see what it provides itself, and the page's own composables run in the page. */
const ofPage = new WeakMap<object, CustomerDetail>()

export function provideDetail(): CustomerDetail {
  const commands = markRaw({} as Commands)
  const places = createPlaces<Places>()
  const frame = {
    commands,
    offer: (offered: Partial<Commands>) => void Object.assign(commands, offered),
    ...places,
  }
  const detail = reactive({ ...toRefs(createState()), ...frame }) as unknown as CustomerDetail
  provide(key, detail)
  ofPage.set(getCurrentInstance()!, detail)
  return detail
}

export function useDetail(): CustomerDetail {
  const detail = ofPage.get(getCurrentInstance()!) ?? inject(key)
  if (!detail) throw new Error('useDetail() works inside the customer page only')
  return detail
}
