import { reactive } from 'vue'
import type {
  AudioRecord,
  PankeCard,
  ShareCard,
  Speaker,
  TranscriptInfo,
  TranscriptText,
  VisitCard,
} from '@/api/audioApi'
import type { VoiceDetailRoute } from '@/utils/voiceDetailRoute'

/** A piece of a live reception's recording, one file. */
export interface VisitAudioFragment {
  fileId: { id: string; url: string }
  startTime: string
  endTime: string
  /** ms */
  duration: number
  deviceName?: string
  sn?: string
}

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

/** What the comment editor is about; without a text the whole recording. */
export interface RemarkTarget {
  originalIndex: number
  text: string
  startTime: number
  endTime: number
  commentaryNum: number
  audioType?: string
  originalName?: string
}

/** A passage for the fragment player. */
export type HitFragment = Partial<TranscriptText> & {
  url: string
  speechName: string
  speechId?: string
  modelId: string
  hitId: string
  matches: string[] | string
}

/** Why the page shows no recording, and what the person can do. */
export interface PageFailure {
  type: 'fail' | 'empty' | 'noauth'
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
  transcriptState: 'loading' as 'loading' | 'ready' | 'failed',
  /** Whose sentences are shown. */
  selectedSpeakers: [] as Speaker[],
  transcriptMode: 'normal' as 'normal' | 'select',
  /** The chosen action over the transcript. */
  currentActionIndex: -1,
  /** Was waiting for its transcription when it loaded. */
  needTrance: false,
  /** Too short to be analysed. */
  shortAudio: false,

  /** The page wants the sound to run. */
  isAutoPlayAudio: false,
  isPlaying: false,
  audioStatus: 0 as 0 | 1,
  currentPlayTimeInSeconds: 0,
  /** ms: a seek that the video has yet to follow. */
  sliderTime: undefined as number | undefined,
  openVideo: false,

  /** The check whose hits are marked in the transcript, and its panel. */
  audioCheckDetail: {} as Record<string, any>,
  showAudioCheck: false,
  fragmentAudioList: [] as HitFragment[],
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

  visitCard: {} as VisitCard,
  shareCard: {} as ShareCard,
  pankeCard: {} as PankeCard,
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
