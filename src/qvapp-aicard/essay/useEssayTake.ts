/*
 * Connects an essay page to the keeper that records readings and holds them until they are
 * submitted. The keeper owns the take, and the state shown here is computed from it, so a page
 * that opens later finds the same take. A watcher on that state handles the end of a recording,
 * whether the user, the time limit or an interruption caused it.
 */
import { useIntervalFn } from '@vueuse/core'
import { computed, onScopeDispose, ref, watch } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { needsNetwork } from '@/platform/recorder'
import { phoneFacts } from '@/platform/storage'
import { createTakeKeeper, type TakeKeeper } from '@/services/takes/takeKeeper'
import { createTakeRecorder } from '@/services/takes/takeRecorder'

const minSeconds = 3
const maxSeconds = 600
const toastError = (title: string) => showToast({ title, icon: 'error' })

const oldKey = 'essayReadings'
/**
 * One keeper serves all pages, created on first use together with its recorder.
 */
let shared: TakeKeeper<null> | undefined
function readings() {
  if (shared) return shared
  shared = createTakeKeeper('essay', createTakeRecorder('essay', { sampleRate: 16_000 }))
  type Old = { userId: string; essayId: string; path: string; seconds: number }
  // Moves readings stored in the former format into the keeper. The old entry is cleared after the
  // loop, so they are adopted once and aren't lost if it throws.
  for (const { userId, essayId, ...file } of phoneFacts.get<Old[]>(oldKey) ?? [])
    shared.adopt(userId, essayId, null, file)
  phoneFacts.set(oldKey, undefined)
  return shared
}

/** The user's reading of an essay. It waits on the phone until it is submitted. */
export function useEssayTake(essayId: string, keeper = readings()) {
  const take = computed(() => keeper.find(essayId))
  /** 0 no take, 1 recording, 2 a take is ready. */
  const isRecord = computed(() => (!take.value ? 0 : take.value.state === 'recording' ? 1 : 2))
  const totalSeconds = ref(0)
  // Steps that were still waiting when the page closed check this before they show an error or
  // leave a recording running.
  let isGone = false

  const ticker = useIntervalFn(
    () => {
      totalSeconds.value = keeper.secondsOf(essayId)
      if (totalSeconds.value >= maxSeconds) stop()
    },
    100,
    { immediate: false },
  )

  // Safe to call in any state: without a running recording it does nothing.
  function stop() {
    if (isRecord.value === 1) void keeper.stop(essayId)
  }
  /** Discards a take that the user doesn't want or that is too short. */
  const discard = () => keeper.discard(essayId)

  // After an interruption, such as a call, the part already read becomes the take.
  watch(
    () => take.value?.state,
    async (state, before) => {
      if (state === 'recording') return ticker.resume()
      ticker.pause()
      // A discard leaves no state, and a take kept from before was not recording here. Neither is
      // a recording that just ended.
      if (before !== 'recording' || !state) return
      // A reading of 2 seconds is thrown away, one of exactly 3 is kept.
      if (keeper.secondsOf(essayId) < minSeconds) {
        discard()
        return toastError('录音时长过短')
      }
      await keeper.stop(essayId)
      // A take that is gone after the stop had no usable file. A page that has closed shows no
      // error for it.
      if (!take.value && !isGone) toastError('录音处理失败')
    },
  )

  const { submit: start, busy: isStarting } = useSubmit(async () => {
    // A take that is running or waiting must be discarded or submitted before a new one can start.
    if (take.value) return
    totalSeconds.value = 0
    const answer = await keeper.record(essayId, null, maxSeconds)
    // The page may have closed while the recorder was starting. Nobody could stop that recording,
    // so it is discarded.
    if (answer === 'recording') return isGone && discard()
    if (answer === 'offline') return showToast(needsNetwork)
    if (answer === 'refused') return showToast('请在设置中开启麦克风权限')
    if (keeper.recorder.isTaken()) return showToast('正在进行其他录音，请先结束')
    toastError('录音失败')
  })

  onScopeDispose(() => {
    isGone = true
    // The watcher ends with the scope, so the minimum length has to be checked here again. A
    // longer reading is stopped and kept.
    if (isRecord.value === 1 && keeper.secondsOf(essayId) < minSeconds) return discard()
    stop()
    if (take.value) showToast('录音已保存，稍后可继续提交')
  })
  // Shows the length of a reading found on the phone, unless the ticker has already counted a new
  // one.
  void keeper.open(essayId).then(kept => kept && (totalSeconds.value ||= keeper.secondsOf(essayId)))
  return {
    isRecord,
    isStarting,
    totalSeconds,
    /** '' while the recorder still writes the file. */
    takePath: computed(() => take.value?.pieces[0]?.path ?? ''),
    start,
    stop,
    discard,
    upload: () => keeper.upload(essayId),
    submitted: () => keeper.submitted(essayId),
  }
}
