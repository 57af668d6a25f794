/**
 * What the recording page's composables and components share. They never import one another: each takes
 * `useVoiceDetail()` and finds there
 *
 *   detail.audioInfo.status, detail.isVisitType       the state (state.ts), and what the source kind changes
 *   detail.commands.transcriptJump(12_000)            what one offers to all others (commands.ts)
 *
 * To add something to the page, put a file into `parts/`. Nobody registers it. It runs once, in the set-up of the
 * page, so that `useEvent`, `usePoll` and the page's hooks work in it:
 *
 *   // parts/download.ts
 *   export default definePart(detail => {
 *     const { openShare } = useDownload()                       // a composable with its own state
 *     detail.offer({ openShare })                               // a command for all
 *     detail.add('menu', { id: 'share', icon: 'i-hlv-uni-share', text: '分享与下载', when: () => detail.isShare, run: openShare })
 *     detail.add('popups', { id: 'share', view: defineAsyncComponent(() => import('../components/ShareSheets.vue')) })
 *     detail.onSwitch(() => { ... })                            // another recording comes: clear what was this one's
 *   })
 *   declare module '../commands' { interface Commands { openShare(): void } }
 *
 * `places.ts` describes the places. A source that loads by itself, like a live reception, is a `kinds` entry.
 */
import {
  computed,
  getCurrentInstance,
  inject,
  markRaw,
  provide,
  reactive,
  toRefs,
  type InjectionKey,
} from 'vue'
import { recordingSourceKind, type SourceKind } from '@/utils/voiceDetailRoute'
import type { Commands } from './commands'
import { createPlaces, type Places } from './places'
import { createState, resetRecording, type VoiceDetailState } from './state'

interface Frame {
  /** The id of the recording that is shown: a share record's for a shared passage, a session's for a staff session. */
  readonly currentId: string
  readonly commands: Commands
  offer(commands: Partial<Commands>): void
  add<P extends keyof Places>(place: P, entry: Places[P]): void
  /** The entries of a place that apply now, in their order. */
  placed<P extends keyof Places>(place: P): Places[P][]
  onSwitch(hear: () => void): void
  /** Clears what belongs to the recording that was shown. */
  resetAudioSwitchState(): void
}
export type VoiceDetail = VoiceDetailState & Readonly<SourceKind> & Frame

const key: InjectionKey<VoiceDetail> = Symbol('voice detail')
/** A component does not see what it provides itself, and the page's own composables run in the page. */
const ofPage = new WeakMap<object, VoiceDetail>()

export function provideVoiceDetail(): VoiceDetail {
  const state = createState()
  const kind = computed(() => recordingSourceKind(state.options))
  const flags = Object.keys(kind.value).map(flag => [
    flag,
    computed(() => kind.value[flag as keyof SourceKind]),
  ])
  const places = createPlaces()
  const commands = markRaw({} as Commands)
  const atSwitch: (() => void)[] = []

  const frame = {
    currentId: computed(() => state.audioIds[state.activeAudioIndex] ?? ''),
    commands,
    offer: (offered: Partial<Commands>) => void Object.assign(commands, offered),
    add: places.add,
    placed: places.placed,
    onSwitch: (hear: () => void) => void atSwitch.push(hear),
    resetAudioSwitchState() {
      resetRecording(state)
      for (const hear of atSwitch) hear()
    },
  }
  const detail = reactive({
    ...toRefs(state),
    ...Object.fromEntries(flags),
    ...frame,
  }) as unknown as VoiceDetail
  provide(key, detail)
  ofPage.set(getCurrentInstance()!, detail)
  return detail
}

export function useVoiceDetail(): VoiceDetail {
  const detail = ofPage.get(getCurrentInstance()!) ?? inject(key)
  if (!detail) throw new Error('useVoiceDetail() works inside the recording page only')
  return detail
}
