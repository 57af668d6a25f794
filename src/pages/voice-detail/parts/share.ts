/*
 * Adds two cards whose conditions and contents are read from `detail`, so they follow the share
 * card once it is filled.
 */
import { h } from 'vue'
import Awaken from '@/qvapp-aicard/cockpit/component/Awaken.vue'
import ShareCard from '../components/ShareCard.vue'
import { definePart } from '../context'

/** Who shared the recording and why; outside the app also the way into it. */
export default definePart(detail => {
  detail.add('cards', {
    id: 'share',
    order: 10,
    view: ShareCard,
    // Inside the app the card needs a remark; outside it also stands without one.
    when: () => detail.isOutside || Boolean(detail.shareCard.remark),
  })
  detail.add('cards', {
    id: 'awaken',
    order: 12,
    when: () => detail.isOutside && Boolean(detail.shareCard.shareUserName),
    // A function as view reads the share card at each render, so counts that arrive later are
    // shown.
    view: () => {
      const { shareUserName: sourceName, browseNum: viewCount, receiveNum: listenCount } = detail.shareCard
      return h(Awaken, { sourceName, viewCount, listenCount })
    },
  })
  return {}
})
