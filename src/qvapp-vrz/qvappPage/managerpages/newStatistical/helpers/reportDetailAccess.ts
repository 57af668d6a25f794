import { reportError } from '@/platform/log'
import { isOk } from '@/qv-base/http/http'
import { fetchChannelReportStatAuth } from '@/qvapp-vrz/util/api/manageList'
import { isClientFailure } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

/**
 * A sales manager needs the project's setting to see report details and channel figures. Resolves to undefined when
 * the request got no answer.
 */
export async function askReportDetailAccess(): Promise<boolean | undefined> {
  if (getCurrentIdsSync().roleCode !== 'XSJL') return true
  try {
    const answer = await fetchChannelReportStatAuth()
    return isClientFailure(answer) ? undefined : isOk(answer.code) && !!answer.data
  } catch (error) {
    reportError('report detail access', error)
    return undefined
  }
}

export const hasReportDetailAccess = async () => (await askReportDetailAccess()) ?? false
