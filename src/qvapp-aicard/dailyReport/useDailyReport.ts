/*
 * Holds the state and the actions of a daily report page for one report id. Loading the page calls
 * `show`, which loads the report and the upload gap; pulling down, or coming back to a loaded
 * page, refreshes the report. `visits` is computed from that report, so a mark set on a visit goes
 * into the loaded record and lasts until a reload replaces it.
 */
import { computed, reactive, ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { ask, showToast } from '@/platform/dialogs'
import { onPageLoad, onPageShow, onPullDownRefresh, openPage, pageUrl, queryText } from '@/platform/pages'
import {
  getDailyReport,
  getRecentReports,
  getUploadGap,
  markVisitViewed,
  type RecentReport,
  type VisitDetailInfo,
} from './api/dailyReport'
import { useWithLoading } from './useHitClips'

export function useDailyReport() {
  const reportId = ref('')
  const current = ref(0)
  const shown = reactive({ uploadTip: false, recent: false, allViewed: false })
  const report = useLoad(async () =>
    reportId.value ? (await getDailyReport(reportId.value)).data : undefined,
  )
  const uploadGap = useLoad(getUploadGap, {
    // The tip needs at least one visit and none with audio: 3 visits with 3 missing show it, 0 and
    // 0 don't.
    onFirstLoaded: gap =>
      (shown.uploadTip = Boolean(gap.visitCount) && gap.visitCount === gap.audioNoUpCount),
  })
  // Entries without a `visitInfo` are dropped here, so the code below reads its fields unchecked.
  const visits = computed(() => (report.data?.visitDetailInfos ?? []).filter(item => item?.visitInfo))

  // The id is set before the load because the loader reads it when it runs. With an empty id the
  // report becomes undefined and no gap is requested.
  function show(id: string) {
    reportId.value = id
    current.value = 0
    void report.load()
    if (id) void uploadGap.load(id)
  }
  onPageLoad(query => show(queryText(query, 'reportId')))
  onPullDownRefresh(report.refresh)
  // Visits are bound and marked special on the pages opened from here.
  onPageShow(() => void (report.data && report.refresh()))

  const recent = ref<RecentReport[]>([])
  const openRecent = useWithLoading(async () => {
    recent.value = (await getRecentReports(reportId.value)).data ?? []
    shown.recent = true
  })

  const markViewed = useWithLoading((visitId: string) =>
    markVisitViewed({ visitId, reportId: reportId.value }),
  )
  async function approveVisit({ visitInfo: { id } }: VisitDetailInfo) {
    // The wrapped task yields true once the request has resolved. Without that, nothing is marked
    // locally.
    if (!(await markViewed(id))) return
    showToast('操作成功')
    // A reload may have replaced the record meanwhile, and one that still runs may bring the visit as unviewed.
    for (const { visitInfo } of visits.value) if (visitInfo.id === id) visitInfo.ifAssist = true
    shown.allViewed = visits.value.every(item => item.visitInfo.ifAssist)
    // The running load may have been answered before the mark was stored, so another one fetches
    // the state after it.
    if (report.loading) void report.refresh()
  }

  async function bindAudio({ visitInfo: { id: visitId, visitTime } }: VisitDetailInfo) {
    if (!(await ask({ title: '绑定录音', content: '前往为本次来访选择录音？', confirmText: '去绑定' })))
      return
    // An empty or missing list means that nothing was bound, and the report stays as it is.
    const update = (bound?: unknown[]) => void (bound?.length && report.refresh())
    await openPage(pageUrl('/qvapp-aicard/visitorDetail/recording', { visitId, visitTime }), {
      on: { update },
    })
  }

  function period() {
    const { startTime, endTime } = report.data?.reportTimeInfo ?? {}
    return { startTime, endTime }
  }
  const openUnprocessed = () =>
    openPage(pageUrl('/qvapp-aicard/aiCard/visitListReport', { reportId: reportId.value, ...period() }))
  function openFeedbackPage(type: number, subject: { visitId: string } | { reportId: string }) {
    if (!period().startTime) return showToast('开始时间不能为空')
    return openPage(pageUrl('/qvapp-aicard/salePaperFeedback/index', { type, ...subject, ...period() }))
  }

  const actions = { show, openRecent, approveVisit, bindAudio, openUnprocessed, openFeedbackPage }
  return { reportId, report, visits, current, uploadGap, recent, shown, ...actions }
}
