/** The watermark over all pages while somebody is signed in: who, in which tenant and project, on which day. */
import { whenQuiet } from '@/platform/app'
import { reportError } from '@/platform/log'
import { watermark as overlay } from '@/platform/overlay'
import { DATE_FORMATS, formatDate } from '@/utils/date'
import { getEstateInfoSync, getLoginInfoSync, isSignedIn } from './store'

export function watermarkText(): string {
  try {
    const { userinfo, tenant, currentEstateInfo } = getLoginInfoSync()
    const name = userinfo?.name || userinfo?.userName || ''
    const phone = String(userinfo?.phone ?? '').slice(-4)
    const estate = getEstateInfoSync()
    const place = [tenant, estate.id ? estate : currentEstateInfo].map(
      part => part?.showName || part?.name || '',
    )
    const day =
      formatDate(userinfo?.serverTime, DATE_FORMATS.DATE_ONLY) ||
      formatDate(Date.now(), DATE_FORMATS.DATE_ONLY)
    const lines = [[name, phone].filter(Boolean).join(' '), [...place, day].filter(Boolean).join(' | ')]
    return lines[1] ? lines.join('\n') : lines[0]
  } catch (error) {
    reportError('watermark text', error)
    return '水印'
  }
}

export const watermark = {
  get visible() {
    return overlay.visible
  },
  show: () => overlay.show(),
  hide: () => overlay.hide(),
  /** Writes the text anew, when the phone has a moment; without a signed-in user there is none. */
  async refresh() {
    try {
      if (isSignedIn()) await whenQuiet()
      if (!isSignedIn()) return overlay.hide()
      overlay.setText(watermarkText())
      overlay.show()
    } catch (error) {
      reportError('watermark', error)
    }
  },
}

export const setLogEnabledByJs = (isOn: boolean) => overlay.setLogEnabledByJs(isOn)
