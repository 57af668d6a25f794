/*
 * Offers an action that opens the sketch popup once the server has returned a sketch for the
 * customer. The ids of the voice recordings are fetched after that and handed to the popup as one
 * string.
 */
import { ref } from 'vue'
import { getCustomerSketch } from '@/api/customerSketchApi'
import { addPopup } from '@/components/page/addPopup'
import { showToast } from '@/platform/dialogs'
import { definePart } from '../context'

/** The toolbar's entry to the AI's sketch of the customer. */
export default definePart(detail => {
  const audioId = ref('')
  const popup = addPopup(detail, {
    id: 'sketch',
    load: () => import('@/components/customer/overview/CustomerProfiling.vue'),
    props: () => ({ vorId: detail.vorId, audioId: audioId.value }),
  })
  detail.add('actions', {
    id: 'lyrics',
    async run() {
      if (!detail.aiVoiceId) return
      const { error, data } = await getCustomerSketch({ vorId: detail.vorId })
      if (error) return
      if (!data?.sketch) return showToast('暂无白描数据')
      // Set before opening; without ids it becomes an empty string.
      audioId.value = (await detail.commands.getVoiceIds())?.join(',') ?? ''
      popup.open()
    },
  })
  return {}
})
