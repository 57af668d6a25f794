import ShareCard from '../components/ShareCard.vue'
import { definePart } from '../places'

/** Who shared the recording and why; outside the app also the way into it. */
export default definePart(detail => {
  detail.add('cards', {
    id: 'share',
    order: 10,
    view: ShareCard,
    when: () => detail.isOutside || Boolean(detail.shareCard.remark),
  })
})
