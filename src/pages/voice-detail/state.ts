import { reactive } from 'vue'
import type { AudioRecord, PankeCard, ShareCard, Speaker, TranscriptInfo, VisitCard } from '@/api/audioApi'
import type { FragmentItem } from '@/components/recording/AudioFragment.vue'
import type { RemarkTarget } from '@/qvapp-aicard/resouce/commentAnchor'
import type { VisitAudioFragment } from '@/api/realTimeApi'
import type { VoiceDetailRoute } from '@/utils/voiceDetailRoute'

export type { VisitAudioFragment }

/** The customer of a follow-up, taken from its recording. */
export interface FollowCardInfo {
  customerId: string
  avatar: { url: string }
  cusName: string
  phone: string
  visitStatus: ''
  majorUserInfo: { userName: string }
  visitTime: string
}

/** Why the page shows no recording, and what the person can do. */
export interface PageFailure {
  type: 'fail' | 'empty' | 'noauth' | 'damage'
  desc: string
  canRetry: boolean
}

export const emptyAudioRecord = (): AudioRecord => ({
  userInfo: { avatar: '' },
  fileId: { url: '' },
  talkRatio: [],
  durationInfo: {},
  deviceInfo: {},
  serviceStatus: 10,
})
export const emptyTranscript = (): TranscriptInfo => ({ talkRatios: [], texts: [] })

/** Of the recording that is shown: cleared when the page goes on to another one. */
const ofRecording = () => ({
  audioInfo: emptyAudioRecord(),
  transcriptInfo: emptyTranscript(),
  /** waiting: nobody knows when it is transcribed. */
  transcriptState: 'loading' as 'loading' | 'waiting' | 'ready' | 'failed',
  /** Whose sentences are shown. */
  selectedSpeakers: [] as Speaker[],
  transcriptMode: 'normal' as 'normal' | 'select',
  /** Was waiting for its transcription when it loaded. */
  needTrance: false,
  /** Too short to be analysed. */
  shortAudio: false,

  visitCard: {} as VisitCard,
  shareCard: {} as ShareCard,
  pankeCard: {} as PankeCard,
  /** The cards have loaded: an empty visit card means that the recording has no visit. */
  isCardKnown: false,

  /** The page wants the sound to run. */
  isAutoPlayAudio: false,
  isPlaying: false,
  /** Why there is no sound, where the source says so. */
  playbackError: '',
  audioStatus: 0 as 0 | 1,
  currentPlayTimeInSeconds: 0,
  /** ms: a seek that the video has yet to follow. */
  sliderTime: undefined as number | undefined,
  openVideo: false,

  /** The check whose hits are marked in the transcript, and its panel. */
  audioCheckDetail: {} as Record<string, any>,
  showAudioCheck: false,
  fragmentAudioList: [] as FragmentItem[],
  showFragmentPopup: false,
  remarkPopTextObj: {} as Partial<RemarkTarget>,
  showRemark: false,
})

const ofPage = () => ({
  /** The route as handled: an outside link gains what its token stands for. */
  options: {} as VoiceDetailRoute,
  audioIds: [] as string[],
  activeAudioIndex: 0,
  /** 0 "原文", 1 "总结" */
  currentTabIndex: 0,
  baseLoading: true,
  failure: undefined as PageFailure | undefined,
  /** The recording has loaded, so its video may be opened. */
  videoFetched: false,
  /** A switch to another recording is under way. */
  changePageIndexDisabled: false,
  audioRate: 1,

  followCardInfo: {} as Partial<FollowCardInfo>,

  /** The pieces of a live reception, oldest first, and the one that plays. */
  fragmentsList: [] as VisitAudioFragment[],
  currentAudioFragment: undefined as VisitAudioFragment | undefined,

  isAudioAi: false,
  marketing: false,
  shareDownloadAuth: {
    shareContent: false,
    downloadAudio: false,
    downloadTranscript: false,
    downloadSummary: false,
  },
  /** Any of the four. */
  isShare: false,
  isRecycle: false,
  isManager: false,
  /** Sent with the view reports of an outside viewer. */
  macId: '',
  isPageUnloading: false,
})

export const createState = () => reactive({ ...ofPage(), ...ofRecording() })
export type VoiceDetailState = ReturnType<typeof createState>

export const resetRecording = (state: VoiceDetailState) => Object.assign(state, ofRecording())
