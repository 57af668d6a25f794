import { getVisitDetail } from '@/api/visitor-order'
import { reportError } from '@/platform/log'
import { dataOf } from '@/qv-base/http/dataOf'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { getAuthorizedUsers, type BadgeVisitDetail, type VisitFacts } from './api'
import { isSaleOf } from './rules'

async function mayView(visit: VisitFacts | null | undefined) {
  if (isSaleOf(visit, getUserInfoSync().id)) return true
  const response = await getAuthorizedUsers().catch(error => reportError('authorised users', error))
  return (response?.data ?? []).some(({ userId }) => isSaleOf(visit, userId))
}

/** Chat cards can be forwarded to anybody, so a visit opened from one is checked before it is shown. */
export async function fetchVisitDetail(id: string, isFromChat = false) {
  const detail = dataOf(await getVisitDetail<BadgeVisitDetail>(id)) ?? {}
  if (isFromChat && !(await mayView(detail.visit))) throw { msg: '您不是该客户的顾问，无权查看客户数据' }
  return detail
}
