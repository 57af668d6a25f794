import { defineAsyncComponent } from 'vue'
import { guideCatalogue } from '@/utils/guideCatalogue'
import { definePart } from '../context'

const GuidePage = defineAsyncComponent(() => import('@/components/page/guide/GuidePage.vue'))

/** Explains the page once, with the first customer who has no reminders: those open popups of their own. */
export default definePart(detail => {
  detail.add('popups', {
    id: 'guide',
    view: GuidePage,
    when: () => Boolean(detail.vorData) && !detail.hintList.length,
    props: () => ({
      info: detail.isEarlierLayout
        ? guideCatalogue.customerDetailGuide
        : guideCatalogue.customerDetailGuideV432,
    }),
  })
  return {}
})
