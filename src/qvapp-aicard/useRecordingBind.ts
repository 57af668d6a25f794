import { computed, reactive, ref } from 'vue'
import { bindVisitAudios, getBindVisitPage, type VisitWithCustomer } from '@/api/visitor-order'
import { usePagedList } from '@/composables/usePagedList'
import { showToast } from '@/platform/dialogs'
import { pageUrl } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { isUnanswered } from '@/qv-base/http/failure'
import { appGlobalData } from '@/qv-base/utils/globalData'
import { toTimestampMs } from '@/utils/date'
import { sameId } from '@/utils/ids'

export interface BindTarget {
  audioId: string
  /** The recording was bound before. */
  rebind: boolean
  /** Prefills the time of a new visitor order. */
  time?: string
  visitIds: string[]
}

export const sameReceptionQuestion = '绑定同一条录音的来访单将自动判断为同时接待，是否确认绑定?'

/** Candidate visits, the ticked ones and the requests, for the bind page and the bind panel. */
export function useRecordingBind(onNoVisits: () => void) {
  const target = reactive<BindTarget>({ audioId: '', rebind: false, visitIds: [] })
  const cur = ref('cur')
  const record = usePagedList<VisitWithCustomer & { id?: string }>(
    async query => {
      const { data } = await getBindVisitPage(query)
      if (!data) throw new Error('加载失败')
      return { ...data, content: listOf(data.content).map(row => ({ ...row, id: row.visit?.id })) }
    },
    { params: () => ({ audioId: target.audioId, visitSpecial: 0, sort: 'visit_time,asc' }) },
  )

  async function change(tab: string) {
    cur.value = tab
    const isLoaded = await record.reset({ hasAudio: tab === 'cur' ? '' : tab })
    if (isLoaded && tab === 'cur' && !record.total && !record.list.length) onNoVisits()
  }

  function start(recording: BindTarget) {
    Object.assign(target, recording)
    return change('cur')
  }

  const isTicked = (id: unknown) => target.visitIds.some(other => sameId(other, id))
  function selectVisit(id: string) {
    target.visitIds = isTicked(id)
      ? target.visitIds.filter(other => !sameId(other, id))
      : [...target.visitIds, id]
  }

  /** Rejects when the server refuses. */
  async function doBind(modelIds?: string[]) {
    const { audioId, visitIds, rebind } = target
    try {
      await bindVisitAudios({ visitIds, audioId, rebind, modelIds })
    } catch (error) {
      // The recording may be bound all the same, and the next choice of visits must replace this one.
      if (isUnanswered(error)) target.rebind = true
      throw error
    }
    showToast('操作成功')
  }

  /** The order page binds the recording to the visit that it creates. */
  async function toCreateCustomer(move: (url: string) => Promise<{ ok: boolean }>) {
    const { audioId, rebind, time } = target
    appGlobalData.bindCallBack = { audioId, rebind }
    const { ok } = await move(
      pageUrl('/qvapp-aicard/visitorOrder/next', { time: toTimestampMs(time) || undefined }),
    )
    if (!ok) appGlobalData.bindCallBack = {}
  }

  const title = computed(() => `${target.rebind ? '更换' : '绑定'}来访单`)
  return reactive({
    target,
    title,
    cur,
    record,
    start,
    change,
    isTicked,
    selectVisit,
    doBind,
    toCreateCustomer,
  })
}
export type RecordingBind = ReturnType<typeof useRecordingBind>
