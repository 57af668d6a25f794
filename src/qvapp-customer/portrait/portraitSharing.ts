import { customerPortraitCache } from '@/api/customerGroupApi'
import { createShortLink } from '@/api/shortLink'
import { BaseUrlOem } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked, maskedLookup } from '@/platform/masked'
import { PhoneError } from '@/platform/phone'
import { copyText, share } from '@/platform/share'
import { downloadAndOpenFile, FileFailure } from '@/utils/FileUtils'
import { textOf } from '@/utils/looseFields'
import { exportGraph, type PortraitGraphData } from './api'
import type { Portrait } from './usePortrait'

async function generateShareLink(portrait: Portrait, shareCurrentFieldCode?: string) {
  const { cacheData, query, authForm, filterList } = portrait
  const cacheStr = JSON.stringify({
    ...cacheData.value,
    tempCondition: query.value.tempCondition,
    filterList: filterList.value,
    shareCurrentFieldCode,
  })
  const { data } = await customerPortraitCache({ ...authForm.value, hasExpireControl: false, cacheStr })
  const url = `${BaseUrlOem.share}qvapp-customer/portrait/index?type=outside&key=${encodeURIComponent(data.key)}`
  const link = await createShortLink({ url })
  if (String(link.code) !== '0' || !link.data?.shortUrl) throw link
  return link.data.shortUrl
}

/** Shares the whole portrait, or the card with this field code. */
export async function sharePortrait(portrait: Portrait, type: string, fieldCode?: string) {
  const name = portrait.groupName.value
  try {
    if (type === 'wechat') {
      const href = await generateShareLink(portrait, fieldCode)
      await share('chat', {
        href,
        title: `${name}客户画像`,
        summary: `${name}客户画像已生成，点击查看画像明细`,
      })
    } else if (type === 'copy') {
      await copyText(generateShareLink(portrait, fieldCode))
      showToast('复制成功')
    }
  } catch (error) {
    reportError('share portrait', error)
    // Failed requests have shown their own message.
    if (error instanceof PhoneError && error.reason !== 'cancelled')
      showToast(type === 'copy' ? '复制失败' : '分享失败')
  }
}

function downloadProblem(failure: unknown) {
  if (failure instanceof FileFailure && ['keep', 'open'].includes(failure.step)) return '打开文件失败'
  const hasStatus = failure instanceof FileFailure && typeof failure.cause === 'number'
  return hasStatus ? '下载失败，请稍后重试' : '卡片无数据，暂不支持下载'
}

export async function fetchGraphExport({ query }: Portrait, card: PortraitGraphData) {
  try {
    const answer = await maskedLookup(() => exportGraph({ ...query.value, ...card }), '')
    if (!answer || answer.error) return
    const file = { url: textOf(answer.data), fileName: `${card.fieldName ?? '画像'}明细` }
    await masked('', () => downloadAndOpenFile(file), { taps: 'leave' })
  } catch (failure) {
    reportError('portrait export', failure)
    showToast(downloadProblem(failure))
  }
}
