/*
 * Adds the tab of order 30, beside the journey's 10 and the portrait's 20, loads its code on first
 * rendering and passes it the customer's ids.
 */
import { defineAsyncComponent } from 'vue'
import { definePart } from '../context'

const StandardCards = defineAsyncComponent(() => import('../components/standardCards/StandardCards.vue'))

/** The customer as the second module's CRM knows them. */
export default definePart(detail => {
  detail.add('tabs', {
    id: 'more',
    order: 30,
    text: '更多',
    view: StandardCards,
    props: () => ({ vorId: detail.vorId, customerId: detail.customerId, thirdId: detail.thirdId }),
  })
  return {}
})
