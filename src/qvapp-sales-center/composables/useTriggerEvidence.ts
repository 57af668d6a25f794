/*
 * Loads the detail of one trigger, then looks up the addresses of the recordings it mentions. Each
 * load takes a token from useLatest, and the audio step runs and writes its result only while that
 * token is still the latest. The passages can be shown before their recordings, since load() does
 * not wait for the addresses.
 */
import { getAudioInfo } from '@/api/audioApi'
import { computed, reactive, shallowRef } from 'vue'
import { getStaffTriggerDetail } from '@/api/staff-center-api'
import { useLatest } from '@/composables/useLatest'
import { idleLoad } from '../utils/loadState'
import type { TriggerReference } from '../utils/triggerChecks'
import { applyTriggerDetail, type TriggerDetailState } from '../utils/triggerRecords'
import { runLoad } from './useCapability'

/** One trigger's passages and the addresses of their recordings. */
export function useTriggerEvidence(userId: () => string) {
  const detail = shallowRef<TriggerDetailState>(idleLoad())
  const audio = reactive({ urls: {} as Record<string, string>, loading: false })
  const { begin, invalidate } = useLatest()

  async function load(reference: TriggerReference) {
    const isLatest = begin()
    const { triggerId, visitId } = reference
    // Drops the previous trigger's addresses at once, so they can't stand beside the new passages.
    Object.assign(audio, { urls: {}, loading: false })
    await runLoad(
      detail,
      '',
      () => getStaffTriggerDetail(userId(), { triggerId, visitId }),
      (state, requestId, answer) => applyTriggerDetail(state, requestId, answer, reference),
      '触发详情加载失败',
    )
    const { data } = detail.value
    if (data && isLatest())
      void loadAudio(
        [data.trigger, ...data.segments].map(one => String(one.audioId ?? '')),
        isLatest,
      )
    // Tells the caller whether this load is still the current one, not whether it succeeded; a
    // failure shows in problem.
    return isLatest()
  }

  async function loadAudio(ids: string[], isLatest: () => boolean) {
    audio.loading = true
    const urlOf = (id: string) =>
      getAudioInfo({ id, audioType: 1 }).then(
        answer => answer.data?.fileId?.url ?? '',
        () => '',
      )
    // Ids are deduplicated and blanks dropped: '4', '', '4', '9' leads to two requests. A failed
    // lookup yields '' and is filtered out below, so one lost recording does not cost the others.
    const found = await Promise.all([...new Set(ids)].filter(Boolean).map(async id => [id, await urlOf(id)]))
    if (isLatest())
      Object.assign(audio, { urls: Object.fromEntries(found.filter(([, url]) => url)), loading: false })
  }

  const problem = computed(
    () =>
      detail.value.error ||
      (detail.value.status === 'UNAUTHORIZED'
        ? '无权查看该触发记录'
        : detail.value.status === 'UNAVAILABLE'
          ? '该记录的原始片段暂不可用'
          : ''),
  )
  return { detail, audio, problem, load, invalidate }
}
