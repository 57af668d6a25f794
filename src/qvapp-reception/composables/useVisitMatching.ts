import { reactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { isMaskedPhone } from '@/qvapp-vrz/components/customFromItem/phoneRows'
import { fetchRepInfoByPhone } from '@/qvapp-vrz/util/api/customerCenter'
import type { MatchingReport, VisitPhoneRecord } from '@/qvapp-vrz/util/api/visitRecords'
import { isOpenVisit, VisitStatus } from '@/qvapp-vrz/util/visitStatus'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { deskPages, type DeskQuery, formUrl, withQuery } from '../util/routes'
import { findPhoneRecord } from '../util/visitRequests'
import { fetchAgentReports, usePreventInterception } from './usePreventInterception'

/** Typed by hand, an agent's code, self-registration, or a pending record of the visit list. */
export type PageSource = 'sddj' | 'qddk' | 'zzdj' | 'zkyjfd'

export const editsPendingVisit = (pageSource?: string) => pageSource === 'zzdj' || pageSource === 'zkyjfd'

export type VisitMatching = ReturnType<typeof useVisitMatching>

/** The repeat and report checks that stand before the visit form. `VisitGuards` renders their popups. */
export function useVisitMatching() {
  const interception = usePreventInterception()
  const checkReports = interception.preventInterceptionPreNavigateCallback
  const notice = reactive({ visible: false, info: {} as VisitPhoneRecord })
  const showNotice = (info: VisitPhoneRecord) => void Object.assign(notice, { visible: true, info })

  // A check ends with its page: whoever goes back has given the visitor up.
  const { begin } = useLatest()

  const { submit: run, busy } = useSubmit((check: () => Promise<unknown>) => masked('加载中', check))

  /** Shows the matching page when hidden-number reports fit the phone. A pending visit is no repeat of itself. */
  async function checkQuotes(pageSource: PageSource, url: string, phone: string, visitId = '') {
    const { opId, estateId } = getCurrentIdsSync()
    const isHere = begin()
    const reports = fetchAgentReports(phone)
    const [similar, record] = await Promise.all([
      // The list only helps to choose, so a visitor can be registered without it.
      fetchRepInfoByPhone({ opId, estateId, phone, pageNo: 0, pageSize: 10 }).catch(error =>
        reportError('similar reports', error),
      ),
      visitId ? undefined : findPhoneRecord(phone),
    ])
    if (!isHere()) return
    if (record && isOpenVisit(record.status)) return showNotice(record)
    const nextUrl = record ? withQuery(url, { reVisit: 1 }) : url
    if (!similar?.data?.data?.length) return checkReports(nextUrl, phone, reports)
    return openPage(pageUrl(deskPages.matching, { pageSource, phone, nextUrl, visitId, phoneCorrect: 'ALL' }))
  }

  /** Registers the visitor as the customer of a row of the matching page. */
  async function createVisit(row: MatchingReport, { pageSource, visitId, repId: scannedRepId }: DeskQuery) {
    const phone = row.repPhone || row.repPhones?.[0] || ''
    const isHere = begin()
    const reports = fetchAgentReports(phone)
    const found = await findPhoneRecord(phone, row.repId)
    if (!isHere()) return
    // The status of a known customer who has never come is null.
    const isItself = editsPendingVisit(pageSource) && String(found?.status) === String(VisitStatus.pending)
    const record = isItself ? undefined : found
    if (record && isOpenVisit(record.status)) return showNotice(record)
    const url = formUrl({
      phone,
      ...(editsPendingVisit(pageSource)
        ? { pageType: 'edit', delta: 2, visitId }
        : { pageType: 'create', registerMode: pageSource, delta: 2 }),
      oppId: row.oppId || undefined,
      saleId: row.saleId || undefined,
      repId:
        (record && pageSource === 'qddk' && scannedRepId) || (isMaskedPhone(phone) ? row.repId : undefined),
      reVisit: record && 1,
    })
    return checkReports(url, phone, reports)
  }

  return {
    ...interception,
    notice,
    showNotice,
    busy,
    checkQuotes: (...args: Parameters<typeof checkQuotes>) => run(() => checkQuotes(...args)),
    createVisit: (row: MatchingReport, query: DeskQuery) => run(() => createVisit(row, query)),
    navigateEdit: (url: string, phone: string) => run(() => checkReports(url, phone)),
  }
}
