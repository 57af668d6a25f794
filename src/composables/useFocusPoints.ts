import { ref, shallowRef } from 'vue'
import type { SensitivePoint } from '@/api/customerPortraitApi'
import { deleteFollowFocus } from '@/api/focusPointApi'
import { deleteFocus } from '@/api/visitScoreApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import { useLatest } from './useLatest'
import { usePoll } from './usePoll'
import { useReread } from './useReread'
import { useRowSubmit, useSubmit } from './useSubmit'

/** Requests about the points on show; each is asked anew, so that it may follow a tab. */
interface PointSource {
  load(): Promise<SensitivePoint[]>
  /** 1: being made, 0: nothing was made. */
  status(): Promise<number | undefined>
  make(): Promise<unknown>
}

const makingTime = 3000

export const deletePoint = ({ id, type }: SensitivePoint, reason: string) =>
  (type === 'follow' ? deleteFollowFocus : deleteFocus)({ id, reason })

/** The points that the AI has found for a customer: load them, delete a wrong one, have them made again. */
export function useFocusPoints(source: PointSource) {
  const list = shallowRef<SensitivePoint[]>([])
  const isLoading = ref(false)
  /** Why the last load failed; '' after a success. */
  const error = ref('')
  /** The customer is gone or not for this user: another try can't help. */
  const isRefused = ref(false)
  /** Why there are none; undefined while that is not known. */
  const resultStatus = ref<number>()
  const latest = useLatest()

  const fetchStatus = async () => Number((await source.status()) ?? 0)

  async function load({ clear = false } = {}) {
    const isLatest = latest.begin()
    poll.stop()
    if (clear) list.value = []
    isLoading.value = true
    error.value = ''
    resultStatus.value = undefined
    try {
      const points = await source.load()
      if (!isLatest()) return
      list.value = points
      if (points.length) return
      const status = await fetchStatus().catch(() => 0)
      if (!isLatest()) return
      resultStatus.value = status
      if (status === 1) poll.start()
    } catch (thrown) {
      if (!isLatest()) return
      reportError('points', thrown)
      error.value = failureText(thrown)
      isRefused.value = isRefusal(thrown)
    } finally {
      if (isLatest()) isLoading.value = false
    }
  }

  /** Polls until the new focus points have been generated, then loads them. */
  const poll = usePoll(
    async () => {
      const isLatest = latest.begin()
      if ((await fetchStatus()) === 1) return true
      if (isLatest()) void load()
      return false
    },
    makingTime,
    { onRefused: () => load() },
  )

  /** Returns whether it is gone. */
  const { submit: remove } = useRowSubmit(async (point: SensitivePoint, reason: string) => {
    await deletePoint(point, reason)
    showToast({ title: '删除成功', icon: 'success' })
    list.value = list.value.filter(one => one.id !== point.id)
    void load()
    return true
  }, 'id')

  const { submit: reCreate, busy: isMaking } = useSubmit(async () => {
    try {
      await source.make()
      showToast('执行成功')
    } finally {
      await load()
    }
  })

  useReread(async () => {
    await load()
    return !error.value
  })
  return { list, isLoading, error, isRefused, resultStatus, load, remove, reCreate, isMaking }
}
