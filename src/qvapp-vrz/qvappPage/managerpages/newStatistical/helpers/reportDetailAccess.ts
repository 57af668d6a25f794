import { reportError } from '@/platform/log'
import { isOk } from '@/qv-base/http/http'
import { fetchChannelReportStatAuth } from '@/qvapp-vrz/util/api/manageList'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

/** A sales manager needs the project's setting to see report details and channel figures. */
export async function hasReportDetailAccess(): Promise<boolean> {
  if (getCurrentIdsSync().roleCode !== 'XSJL') return true
  try {
    const { code, data } = await fetchChannelReportStatAuth()
    return isOk(code) && !!data
  } catch (error) {
    reportError('report detail access', error)
    return false
  }
}
