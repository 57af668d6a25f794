import { computed, reactive } from 'vue'
import { getOverviewTaskStatus, triggerOverviewTask, type OverviewTask } from '@/api/customerTrackApi'
import { usePoll } from '@/composables/usePoll'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText, isRefusal } from '@/qv-base/http/failure'

const tasks = [
  { type: 2, analysisType: 2, name: '关注点' },
  { type: 3, analysisType: 3, name: '抗性点' },
]
type Task = (typeof tasks)[number]
const isRunning = (task?: OverviewTask) => task?.status === 0 || task?.status === 1

/** The analyses behind the overall summaries. `onDone` runs when the last running one has ended. */
export function useSummaryTasks(vorId: string, onDone: () => unknown) {
  const summaryTaskStatusMap = reactive<Record<number, OverviewTask>>({})
  const summaryTaskTriggerLoadingMap = reactive<Record<number, boolean>>({})
  const startedAt: Record<number, number> = {}
  const isAnyRunning = () => Object.values(summaryTaskStatusMap).some(isRunning)

  async function fetchStatus({ type, analysisType }: Task) {
    const options = isAnyRunning() ? ({ isShowToast: 'none' } as const) : undefined
    try {
      const { data } = await getOverviewTaskStatus({ vorId, analysisType }, options)
      // A task is taken up a moment after its start. Until then the server returns how the last one ended.
      const isTakenUp = Date.now() - (startedAt[type] ?? 0) > 10_000
      if (data && (isRunning(data) || isTakenUp)) summaryTaskStatusMap[type] = data
    } catch (error) {
      reportError('state of the analysis', error)
      // Its state can't be followed any more, so it no longer shows as running.
      if (isRefusal(error)) delete summaryTaskStatusMap[type]
    }
  }

  const poll = usePoll(
    async () => {
      const wasRunning = isAnyRunning()
      await Promise.all(tasks.map(fetchStatus))
      if (wasRunning && !isAnyRunning()) onDone()
      return isAnyRunning()
    },
    5000,
    { immediate: true },
  )

  async function handleRetrySummaryAnalysis({ type, analysisType }: Task) {
    if (summaryTaskTriggerLoadingMap[type]) return
    summaryTaskTriggerLoadingMap[type] = true
    try {
      await triggerOverviewTask({ vorId, analysisType })
      showToast('已重新触发分析')
      summaryTaskStatusMap[type] = { status: 1 }
      startedAt[type] = Date.now()
    } catch (error) {
      reportError('new analysis', error)
      showToast(failureText(error, '重新分析失败，请稍后重试'))
    } finally {
      summaryTaskTriggerLoadingMap[type] = false
      // Also after a refusal: somebody else may have started the analysis.
      poll.start()
    }
  }

  const openTasks = computed(() =>
    tasks
      .map(task => ({ ...task, hasFailed: summaryTaskStatusMap[task.type]?.status === -1 }))
      .filter(({ type, hasFailed }) => hasFailed || isRunning(summaryTaskStatusMap[type])),
  )
  return {
    openTasks,
    summaryTaskTriggerLoadingMap,
    refreshSummaryTaskStatus: poll.start,
    handleRetrySummaryAnalysis,
  }
}
