import { reactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { openPage } from '@/platform/pages'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import type { AgentReportInfo, ChannelReportItem } from '@/qvapp-vrz/util/api/visitRecords'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { withQuery } from '../util/routes'

/** A failed request counts as no report, so that the desk is never blocked by it. */
export const fetchAgentReports = (phone: string): Promise<ChannelReportItem[]> =>
  visitApi
    .fetchRepInfoToAgentApi({ phone, estateId: getCurrentIdsSync().estateId, pageNo: 1, pageSize: 10 })
    .then(
      ({ data }) => data?.data?.filter(Boolean) ?? [],
      () => [],
    )

/** A visitor without a report came without a broker. */
const withReport = (url: string, report?: ChannelReportItem) =>
  withQuery(
    url,
    report
      ? { repId: report.reportInfo?.repId, ruleJudgment: report.ruleJudgment }
      : { repId: undefined, isNatural: 1 },
  )

/** The check of a phone's agent reports before the visit form opens. `VisitGuards` renders its popups. */
export function usePreventInterception() {
  const reportList = reactive({ visible: false, url: '', phone: '', reports: [] as ChannelReportItem[] })
  const { begin } = useLatest()
  const prompt = reactive({ visible: false, url: '', info: {} as AgentReportInfo })

  const showPrompt = (url: string, info: AgentReportInfo) =>
    void Object.assign(prompt, { visible: true, url, info })

  /** `request` may be started early, beside the caller's other checks. */
  async function preventInterceptionPreNavigateCallback(
    url: string,
    phone: string,
    request = fetchAgentReports(phone),
  ) {
    const isHere = begin()
    const reports = await request
    if (!isHere()) return
    if (!reports.length) return void (await openPage(url))
    const info = reports[0].reportInfo ?? {}
    const judgeStatus = String(info.judgeStatus)
    if (reports.length > 1 || judgeStatus === '0')
      Object.assign(reportList, { visible: true, url, phone, reports })
    else if (Number(info.interceptStatus) === 1 && judgeStatus === '1')
      showPrompt(withReport(url, reports[0]), info)
    else await openPage(withReport(url, reports[0]))
  }

  return {
    reportList,
    prompt,
    showPrompt,
    preventInterceptionPreNavigateCallback,
    chooseReport: (report?: ChannelReportItem) => openPage(withReport(reportList.url, report)),
  }
}
