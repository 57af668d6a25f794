import { defineAsyncComponent, ref, watch } from 'vue'
import { guideCatalogue } from '@/utils/guideCatalogue'
import { definePart } from '../context'

const GuidePage = defineAsyncComponent(() => import('@/components/page/guide/GuidePage.vue'))

/** Explains the page once, with the first customer who opens without reminders and without a running reception. */
export default definePart(detail => {
  const isWanted = ref(false)
  // Decided once: the end of a reception, or of the last reminder, is no moment for it.
  watch(
    () => detail.isSettled,
    () => (isWanted.value = !detail.hintList.length && !detail.commands.getRunningReception()?.hasReception),
  )
  detail.add('popups', {
    id: 'guide',
    view: GuidePage,
    when: () => isWanted.value,
    props: () => ({
      info: detail.isEarlierLayout
        ? guideCatalogue.customerDetailGuide
        : guideCatalogue.customerDetailGuideV432,
    }),
  })
  return {}
})
