/**
 * The context of the recording page; `composables/pageParts.ts` explains the frame. `useVoiceDetail()` returns
 *
 *   detail.audioInfo.status, detail.isVisitType       the state (state.ts) and the flags of the source kind
 *   detail.commands.transcriptJump(12_000)            the page's commands (commands.ts)
 *
 * `places.ts` lists the places. A source that loads its own data, like a live reception, is a `kinds` entry.
 * A part returns the commands that it offers, and is listed in `setUpDetail.ts`.
 */
import { computed, reactive, toRefs } from 'vue'
import { createFrame, definePageContext, type Frame } from '@/composables/pageParts'
import { recordingSourceKind, type SourceKind } from '@/utils/voiceDetailRoute'
import type { Commands } from './commands'
import type { Places } from './places'
import { createState, resetRecording, type VoiceDetailState } from './state'

interface RecordingFrame extends Frame<Places, Commands> {
  /** The id of the recording that is shown: a share record's for a shared passage, a session's for a staff session. */
  readonly currentId: string
  /** Registers a listener for the switch to another recording. */
  onSwitch(listener: () => void): void
  /** Clears what belongs to the recording that was shown. */
  resetAudioSwitchState(): void
}
export type VoiceDetail = VoiceDetailState & Readonly<SourceKind> & RecordingFrame

function createVoiceDetail(): VoiceDetail {
  const state = createState()
  const kind = computed(() => recordingSourceKind(state.options))
  const flags = Object.keys(kind.value).map(flag => [
    flag,
    computed(() => kind.value[flag as keyof SourceKind]),
  ])
  const switchListeners: (() => void)[] = []

  const frame = {
    currentId: computed(() => state.audioIds[state.activeAudioIndex] ?? ''),
    ...createFrame<Places, Commands>(),
    onSwitch: (listener: () => void) => void switchListeners.push(listener),
    resetAudioSwitchState() {
      resetRecording(state)
      for (const listener of switchListeners) listener()
    },
  }
  return reactive({
    ...toRefs(state),
    ...Object.fromEntries(flags),
    ...frame,
  }) as unknown as VoiceDetail
}

export const [provideVoiceDetail, useVoiceDetail] = definePageContext('recording page', createVoiceDetail)

export const definePart = <Offered extends Partial<Commands>>(setup: (detail: VoiceDetail) => Offered) =>
  setup
