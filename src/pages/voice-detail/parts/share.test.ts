/*
 * Renders the cards that `share` adds for an outside page and looks for the sharer and both counts
 * in the text.
 */
import { h } from 'vue'
import { expect, it } from 'vitest'
import PlacedViews from '@/components/page/PlacedViews'
import { mount } from '@/qv-base/testing/mount'
import { provideVoiceDetail } from '../context'
import share from './share'

it('names the sharer, not whose reception it is, and counts views and listens outside the app', () => {
  const { root } = mount({
    setup() {
      const detail = provideVoiceDetail()
      share(detail)
      detail.options = { type: 'outside', token: '1' }
      // The two names differ, so a card that took `userName` for the sharer would fail the test.
      const card = { shareUserName: '许诺', userName: '韩知远', browseNum: 7, receiveNum: 3 }
      detail.shareCard = card
      return () => h(PlacedViews, { views: detail.placed('cards') })
    },
  })
  for (const text of ['来自 许诺 的分享', '浏览量：7次', '收听量：3次'])
    expect(root.textContent).toContain(text)
})
