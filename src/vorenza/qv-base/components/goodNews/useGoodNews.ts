import { ref } from 'vue'
import { reportError } from '@/platform/log'
import { onPageShow } from '@/platform/pages'
import type { Id } from '../../utils/storage'
import { goodNewsPosterUrl, subAppMessageApi } from '@/vorenza/qv-base/api/message'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { vrzEndpoint, vrzServicePrefixes } from '../../http/request'

const fetchGoodNewsList = vrzEndpoint<{ sendId: Id }[] | null, { estateId: Id }>(
  'GET',
  `${vrzServicePrefixes.sale}/push/v1/good-news-list`,
)

/** The state of `GoodNewsPopup`: the newest unread poster is offered on every show of the page. */
export function useGoodNews() {
  const showGoodNews = ref(false)
  const imageUrl = ref('')
  let sendId: Id = ''

  async function getGoodNews() {
    const { data } = await fetchGoodNewsList({ estateId: getCurrentIdsSync().estateId })
    const newest = data?.at(-1)
    // The page also shows again after sharing, which must not change the open poster.
    if (!newest || showGoodNews.value) return
    sendId = newest.sendId
    imageUrl.value = goodNewsPosterUrl(sendId)
    showGoodNews.value = true
  }
  onPageShow(() => void getGoodNews().catch(error => reportError('good news', error)))

  async function getGoodNewsSuccess() {
    try {
      if (sendId) await subAppMessageApi.msgAppRead({ sendId })
      sendId = ''
    } catch (error) {
      reportError('good news read mark', error)
    }
  }

  return { showGoodNews, imageUrl, getGoodNewsSuccess }
}
