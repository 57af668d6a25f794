import { ref, shallowRef } from 'vue'
import { getCustomerDetail, type CustomerRecord } from '@/api/customerApi'
import { predictCanPredict, predictCanView, rePredict } from '@/api/customerPortraitApi'
import { predictIsSingleRun } from '@/api/customerPredictApi'
import { useLoad } from '@/composables/useLoad'
import { usePoll } from '@/composables/usePoll'
import { useReread } from '@/composables/useReread'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import { analyticsEvents } from '@/utils/qt-analytics'
import { correctCategory, fetchLookTag, getCategoryDetails, getLatestCategory } from './api'
import { predictTabs } from './predictTabs'

const pollInterval = 3000
const mostPolls = 60

/** Polls until the customer has a predicted type, then loads what belongs to it. */
export function usePrediction(route: { vorId: string; linkToken: string }) {
  const loading = ref(true)
  const failure = ref('')
  const isRefused = ref(false)
  const vorData = shallowRef<CustomerRecord>()
  const categoryId = ref('')
  const isLocked = ref(true)
  const record = useLoad(() => getLatestCategory(route.vorId), { isEmpty: () => false })
  const tabs = useLoad(async () => {
    const [canView, details] = await Promise.all([
      predictCanView().then(
        ({ data }) => data === true,
        () => false,
      ),
      getCategoryDetails(categoryId.value),
      loading.value ? record.load() : record.refresh(),
    ])
    return predictTabs(record.data?.categoryName, canView, listOf(dataOf(details)))
  })
  /** Rounds since the prediction was found to be running. */
  let polls = 0
  const quiet = () => (polls ? ({ isShowToast: 'none' } as const) : undefined)

  async function loadCusVisitInfo() {
    const { data } = await getCustomerDetail(route.vorId, {
      token: route.linkToken || undefined,
      ...quiet(),
    })
    vorData.value = data
    if (!data?.predict?.categoryId) return false
    categoryId.value = String(data.predict.categoryId)
    void fetchLookTag(route.vorId).then(answer => (isLocked.value = answer.data !== true))
    void (loading.value ? tabs.load() : tabs.refresh())
    return true
  }

  /** Returns whether to poll again. */
  async function cusVisitInfo() {
    try {
      const isRunning = dataOf(await predictIsSingleRun({ vorId: route.vorId }, quiet())) === true
      if (isRunning || !(await loadCusVisitInfo())) {
        if (++polls < mostPolls) return true
        failure.value = '预测结果暂未生成，请稍后重试'
      }
    } catch (error) {
      reportError('prediction', error)
      if (polls && !isRefusal(error) && ++polls < mostPolls) return true
      failure.value = failureText(error)
      isRefused.value = isRefusal(error)
    }
    return (loading.value = false)
  }
  const poll = usePoll(cusVisitInfo, pollInterval, { immediate: true })

  function start() {
    polls = 0
    failure.value = route.vorId ? '' : '链接里没有客户信息'
    isRefused.value = !route.vorId
    loading.value = Boolean(route.vorId)
    if (route.vorId) poll.start()
  }

  /** Returns whether the correction was stored. */
  async function handleModifyReasonConfirm({ id, reason }: { id: string; reason: string }) {
    const change = { vorId: route.vorId, categoryId: id, reason }
    const { error, data } = await masked('', () => correctCategory(change))
    if (data !== true) {
      showToast(failureText(error, '修改失败'))
      return false
    }
    categoryId.value = id
    void tabs.refresh().then(() => {
      // The former type's features must not stand below the new type.
      for (const state of [tabs, record]) if (state.error) state.data = undefined
    })
    analyticsEvents.SuperProfile.customerForecastDetailPageSubmitEditInfo({ phone: vorData.value?.cusPhone })
    return true
  }

  async function predictAgain() {
    const { vorId } = route
    try {
      const { data } = await predictCanPredict({ vorId })
      if (!data?.canPredict) return showToast(data?.reason || '无法预测')
      await rePredict({ vorId })
    } catch (error) {
      return reportError('new prediction', error)
    }
    showToast('重新预测成功')
    analyticsEvents.SuperProfile.customerForecastDetailPageRePredict()
    start()
    // The new prediction is known to run, so a failed request doesn't end the polling.
    polls = 1
  }

  useReread(() => (loading.value || failure.value ? start() : loadCusVisitInfo()))

  return {
    loading,
    failure,
    isRefused,
    vorData,
    categoryId,
    isLocked,
    record,
    tabs,
    start,
    handleModifyReasonConfirm,
    predictAgain,
  }
}
