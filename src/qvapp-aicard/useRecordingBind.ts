import { computed, reactive, ref, shallowRef } from 'vue'
import { getAudioDetail } from '@/api/audioApi'
import {
  bindVisitAudios,
  getBindVisitPage,
  visitDetailInfo,
  type VisitWithCustomer,
} from '@/api/visitor-order'
import { useLoad } from '@/composables/useLoad'
import { usePagedList } from '@/composables/usePagedList'
import { showToast } from '@/platform/dialogs'
import { pageUrl } from '@/platform/pages'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { isRefusal, isUnanswered } from '@/qv-base/http/failure'
import { appGlobalData } from '@/qv-base/utils/globalData'
import { formatDate, toTimestampMs } from '@/utils/date'
import { sameId } from '@/utils/ids'

export interface BindTarget {
  audioId: string
  /** The recording was bound before. */
  rebind: boolean
  /** Whose recording it is. A new visitor order is theirs, and has its time. */
  userId?: string
  time?: string
  visitIds: string[]
}
type CandidateVisit = VisitWithCustomer & { id?: string }

export const sameReceptionQuestion = '绑定同一条录音的来访单将自动判断为同时接待，是否确认绑定?'

async function loadVisitRows(visitIds: string[]): Promise<CandidateVisit[]> {
  if (!visitIds.length) return []
  const { data } = await visitDetailInfo(visitIds).catch(thrown => {
    if (isRefusal(thrown)) return { data: [] }
    throw thrown
  })
  return visitIds.map(id => {
    const card = listOf(data).find(({ customerInfoVO }) =>
      sameId(customerInfoVO?.visitId, id),
    )?.customerInfoVO
    // It must be seen, or nobody could untick it.
    if (!card) return { id, customer: { name: '已绑定的来访单' } }
    const { name, phone, userAvatar } = card
    const visitTime = formatDate(card.visitTime, 'YYYY-MM-DD HH:mm')
    const majorSaleUser = { avatar: userAvatar ?? undefined }
    return { id, visit: { id, visitTime, majorSaleUser }, customer: { name, phone } }
  })
}

/** Candidate visits, the ticked ones and the requests, for the bind page and the bind panel. */
export function useRecordingBind(onNoVisits: () => void) {
  const target = reactive<BindTarget>({ audioId: '', rebind: false, visitIds: [] })
  const cur = ref('cur')
  const record = usePagedList<CandidateVisit>(
    async query => {
      const { data } = await getBindVisitPage(query)
      if (!data) throw new Error('加载失败')
      return { ...data, content: listOf(data.content).map(row => ({ ...row, id: row.visit?.id })) }
    },
    { params: () => ({ audioId: target.audioId, visitSpecial: 0, sort: 'visit_time,asc' }) },
  )

  /** The visits that the server holds for the recording; undefined when a change got no answer. */
  let storedIds: string[] | undefined = []
  const boundVisits = shallowRef<CandidateVisit[]>([])
  /** Those ticked on the tabs before. */
  const tickedVisits = shallowRef<CandidateVisit[]>([])
  /** A tab's list may lack what is bound or ticked, so that comes first. */
  const visits = computed(() => {
    const { list, loading } = record
    if (loading && !list.length) return []
    const rows = [...boundVisits.value, ...tickedVisits.value, ...list]
    return [...new Map(rows.map(row => [String(row.id), row])).values()]
  })

  async function change(tab: string) {
    tickedVisits.value = [...tickedVisits.value, ...record.list].filter(({ id }) => isTicked(id))
    cur.value = tab
    const isLoaded = await record.reset({ hasAudio: tab === 'cur' ? '' : tab })
    if (isLoaded && tab === 'cur' && !record.total && !record.list.length) onNoVisits()
  }

  /** A colleague may have bound the recording since a list has loaded it. */
  const recording = useLoad(
    async (audioId: string, createTime?: string) => {
      if (!audioId) throw new Error('未获取到录音')
      const { visitIds, visitId, startTime, userId } = dataOf(await getAudioDetail(audioId)) ?? {}
      const ids = (Array.isArray(visitIds) ? visitIds : [visitId]).flatMap(id => id || [])
      return {
        target: { audioId, userId, time: createTime || startTime, rebind: ids.length > 0, visitIds: ids },
        boundVisits: await loadVisitRows(ids),
      }
    },
    {
      onLoaded(loaded) {
        const visitIds = isUnchanged() ? loaded.target.visitIds : target.visitIds
        Object.assign(target, loaded.target, { visitIds })
        storedIds = loaded.target.visitIds
        boundVisits.value = loaded.boundVisits
      },
      onFirstLoaded: () => void change('cur'),
    },
  )

  const isTicked = (id: unknown) => target.visitIds.some(other => sameId(other, id))
  function selectVisit(id: string) {
    target.visitIds = isTicked(id)
      ? target.visitIds.filter(other => !sameId(other, id))
      : [...target.visitIds, id]
  }
  const isUnchanged = () => storedIds?.length === target.visitIds.length && storedIds.every(isTicked)

  /** Rejects when the server refuses. */
  async function doBind(modelIds?: string[]) {
    const { audioId, visitIds, rebind } = target
    try {
      await bindVisitAudios({ visitIds, audioId, rebind, modelIds })
    } catch (error) {
      // The recording may be bound all the same, and the next choice of visits must replace this one.
      if (isUnanswered(error)) {
        target.rebind = true
        storedIds = undefined
      }
      throw error
    }
    showToast('操作成功')
  }

  /** The order page binds the recording to the visit that it creates. */
  async function toCreateCustomer(move: (url: string) => Promise<{ ok: boolean }>) {
    const { audioId, rebind, userId: id, time } = target
    appGlobalData.bindCallBack = { audioId, rebind }
    const { ok } = await move(
      pageUrl('/qvapp-aicard/visitorOrder/next', {
        time: toTimestampMs(time) || undefined,
        id,
        pickerWay: 0,
      }),
    )
    if (!ok) appGlobalData.bindCallBack = {}
  }

  const title = computed(() => `${target.rebind ? '更换' : '绑定'}来访单`)
  return reactive({
    target,
    title,
    cur,
    record,
    recording,
    visits,
    change,
    isTicked,
    selectVisit,
    isUnchanged,
    doBind,
    toCreateCustomer,
  })
}
export type RecordingBind = ReturnType<typeof useRecordingBind>
