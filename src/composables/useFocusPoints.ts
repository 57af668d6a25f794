import { ref, shallowRef } from 'vue'
import type { SensitivePoint } from '@/api/customerPortraitApi'
import { deleteFollowFocus } from '@/api/focusPointApi'
import { deleteFocus } from '@/api/visitScoreApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { useLatest } from './useLatest'
import { usePoll } from './usePoll'
import { useSubmit } from './useSubmit'

/** Requests about the points on show; each is asked anew, so that it may follow a tab. */
interface PointSource {
  load(): Promise<SensitivePoint[]>
  /** 1: being made, 0: nothing was made. */
  status(): Promise<number | undefined>
  make(): Promise<unknown>
}

const makingTime = 3000

/** The points that the AI has found for a customer: load them, delete a wrong one, have them made again. */
export function useFocusPoints(source: PointSource) {
  const list = shallowRef<SensitivePoint[]>([])
  const isLoading = ref(false)
  const hasFailed = ref(false)
  /** Why there are none; undefined while that is not known. */
  const resultStatus = ref<number>()
  const latest = useLatest()

  const fetchStatus = async () => Number((await source.status()) ?? 0)

  async function load({ clear = false } = {}) {
    const isLatest = latest.begin()
    poll.stop()
    if (clear) list.value = []
    isLoading.value = true
    hasFailed.value = false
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
    } catch (error) {
      if (!isLatest()) return
      reportError('points', error)
      hasFailed.value = true
    } finally {
      if (isLatest()) isLoading.value = false
    }
  }

  /** Until the new ones are there. */
  const poll = usePoll(async () => {
    const isLatest = latest.begin()
    if ((await fetchStatus()) === 1) return true
    if (isLatest()) void load()
    return false
  }, makingTime)

  /** Returns whether it is gone. */
  const { submit: remove, busy: isRemoving } = useSubmit(async (point: SensitivePoint, reason: string) => {
    const send = point.type === 'follow' ? deleteFollowFocus : deleteFocus
    await send({ id: point.id, reason })
    showToast({ title: '删除成功', icon: 'success' })
    void load()
    return true
  })

  const { submit: reCreate, busy: isMaking } = useSubmit(async () => {
    try {
      await source.make()
      showToast('执行成功')
    } finally {
      await load()
    }
  })

  return { list, isLoading, hasFailed, resultStatus, load, remove, isRemoving, reCreate, isMaking }
}
