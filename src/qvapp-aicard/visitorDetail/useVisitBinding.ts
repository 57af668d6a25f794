/*
 * Keeps the recordings bound to a visit, the candidates and one set of ticked ids, and derives
 * from them what a save has to bind and unbind. init comes first, as the loads and requests use
 * the visit id it sets. A save runs from visitGroupHandle over tapSave to bindAnalysis and may
 * pause twice, at the visits that already hold a recording and at the choice of models. Unbinding
 * alone pauses at neither.
 */
import { reactive, ref } from 'vue'
import { getVisitGroupsOfAudios } from '@/api/visitor-order'
import { useLoad } from '@/composables/useLoad'
import { usePagedList } from '@/composables/usePagedList'
import { pageDone, stay, useSave } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { communicationCategory, modelChoiceHint, type PreviewGroupInfo } from '../bind/analysisPreview'
import { bindAudios, getCanBindAudios, unbindAudios, type VisitAudio } from './api'
import { fetchVisitDetail } from './loadVisit'
import { boundAudiosKey } from './rules'
import { useModelChoice } from './useModelChoice'

const groupHint = '录音已绑定以下来访单，是否继续绑定该录音，系统将自动判断为多个客户同时接待'
const idsOf = (audios: VisitAudio[]) => audios.map(({ id }) => id)

/** Binds and unbinds the recordings of one visit. The outside-system entry calls neither handler. */
export function useVisitBinding(onChanged: (bound: VisitAudio[]) => void) {
  let visitId = ''
  let isFromThird = false
  /** Not every opener hands over the recordings. */
  let isHandedOver = false
  const bindList = ref<VisitAudio[]>([])
  // Covers both lists: a bound id missing here is to be unbound, a candidate's id found here is to
  // be bound.
  const checked = reactive(new Set<string>())
  const choice = useModelChoice()
  const group = reactive({ visible: false, groupInfo: { title: '绑定录音', list: [] } as PreviewGroupInfo })

  // Ticks every bound recording, so that nothing counts as a change until the user taps.
  function setBound(audios: VisitAudio[]) {
    bindList.value = audios
    checked.clear()
    for (const { id } of audios) checked.add(id)
  }
  const candidates = usePagedList<VisitAudio>(({ page, size }) =>
    getCanBindAudios({ visitId, page, size, excludeAudioIds: idsOf(bindList.value) }),
  )
  const detail = useLoad(() => fetchVisitDetail(visitId), {
    fallbackError: '获取失败',
    onLoaded({ audios }) {
      // The visit's own list would replace the one handed over and drop the ticks made while it
      // loaded.
      if (isHandedOver) return
      setBound(audios ?? [])
      void candidates.rebuild()
    },
  })

  function init(id: string, fromThird: boolean) {
    visitId = id
    isFromThird = fromThird
    const handed = storage.get(boundAudiosKey)
    // Removed as soon as it is read, or the next opening without a handover would show these
    // recordings.
    storage.remove(boundAudiosKey)
    isHandedOver = !fromThird && Array.isArray(handed)
    setBound(Array.isArray(handed) ? handed : [])
    // The ids to exclude are known already; otherwise the candidates wait for onLoaded.
    if (isHandedOver) void candidates.reset()
    void detail.load()
  }

  function toggle({ id }: VisitAudio) {
    // What is being checked and saved is the choice made before.
    if (isChecking.value || isSaving.value) return
    // delete tells whether the id was ticked: if so it is now unticked, if not it gets added.
    if (!checked.delete(id)) checked.add(id)
  }
  const ticked = (audios: VisitAudio[]) => audios.filter(({ id }) => checked.has(id))
  // Looks at the loaded candidates only, so a ticked id that is in neither list is not sent.
  const toBind = () => idsOf(ticked(candidates.list))
  const toUnbind = () => idsOf(bindList.value).filter(id => !checked.has(id))
  const hasChanges = () => toBind().length + toUnbind().length > 0
  const allTicked = () => ticked([...bindList.value, ...candidates.list])

  const { save: bindAnalysis, busy: isSaving } = useSave(async () => {
    // Read once, so that the unbind and the bind request carry the same models.
    const modelIds = choice.values
    // Remembered now, because toUnbind is empty as soon as bindList has shrunk to the ticked ones.
    const unbinds = toUnbind().length > 0
    if (unbinds) {
      const { error, data } = await unbindAudios({ visitId, modelIds, audioIds: toUnbind() })
      // An error or an answer without data ends the save before anything is bound, with the ticks
      // as they were.
      if (error || data === undefined) return
      // If the bind request fails, a retry must not unbind again.
      bindList.value = ticked(bindList.value)
    }
    try {
      if (toBind().length) await bindAudios({ visitId, modelIds, audioIds: toBind() })
    } catch (failure) {
      // The user may leave now, and the opener still lists the unbound recordings.
      if (unbinds && !isFromThird) onChanged(bindList.value)
      throw failure
    }
    group.visible = false
    if (!isFromThird) {
      onChanged(allTicked())
      return pageDone()
    }
    choice.visible = false
    // Has to run before the candidates are emptied, since allTicked reads the newly bound ones
    // from there.
    setBound(allTicked())
    candidates.list = []
    // A successful refresh loads the candidates through onLoaded; after a failed one they are
    // loaded here, without the recordings just bound.
    if (!(await detail.refresh())) void candidates.reset()
    showToast('录音绑定成功')
    return stay
  })

  const { submit: tapSave } = useSubmit(async () => {
    // With nothing to bind no models are asked for, and the values already in choice are sent.
    if (!toBind().length) return bindAnalysis()
    await choice.prefill(visitId, communicationCategory)
    const groups = group.groupInfo.list ?? []
    // The visits found replace the list that prefill has put in. Of two, the first shows the hint
    // and the second an empty text.
    if (groups.length)
      choice.groupInfo.list = groups.map((one, at) => ({ ...one, text: at ? '' : modelChoiceHint }))
    group.visible = false
    choice.visible = true
  })

  const { submit: visitGroupHandle, busy: isChecking } = useSubmit(async () => {
    if (!hasChanges()) return showToast('请选择录音')
    // Asks about all ticked recordings, bound ones included, but only when at least one is to be
    // added.
    const rows = toBind().length ? ((await getVisitGroupsOfAudios(idsOf(allTicked()))).data ?? []) : []
    group.groupInfo.list = rows.map(({ audioInfo, customerInfoVOList }) => ({
      ...audioInfo,
      text: (audioInfo?.audioTime ?? '') + groupHint,
      cardInfos: customerInfoVOList ?? [],
    }))
    // With rows the save stops here until tapSave is called from the popup.
    if (rows.length) group.visible = true
    else await tapSave()
  })

  const actions = { init, toggle, hasChanges, visitGroupHandle, tapSave, bindAnalysis }
  return { detail, bindList, candidates, checked, choice, group, isChecking, isSaving, ...actions }
}
