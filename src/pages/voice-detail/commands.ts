import type { TranscriptText } from '@/api/audioApi'
import type { SummaryTemplate } from '@/api/template-api'

export interface TranscriptSearch {
  keyword?: string | string[]
  /** "multiple": from the check panel. */
  type?: string
  displayName?: string
  /** These sentences are the hits, whatever they say. */
  textIndexList?: number[]
  /** ms; the search begins at the first hit from there on. */
  startTime?: number
}
/** The transcript as it stands on the page, when its tab is there. */
export interface TranscriptView {
  search(request: TranscriptSearch): void
  jumpTo(startTime: number): void
  /** Goes to the sentence that sounds, and stays with it. */
  followAgain(): void
  select(modeOptions?: Record<string, any>): void
  onSelectAll(): void
}
/** The summaries as they stand on the page. */
export interface SummariesView {
  loadTabsData(wanted?: { id?: unknown; templateId?: unknown }): Promise<void>
  checkTemplate(templates: SummaryTemplate | SummaryTemplate[]): Promise<void>
  deleteCurrentTab(): Promise<void>
  getCurrentTabData(): SummaryTemplate[]
}
/** A run of sentences that the user has chosen. */
export interface SentenceChoice {
  range: { start: number; end: number }
  texts: TranscriptText[]
  isAllSelected: boolean
  /** As given when the choice began. */
  modeOptions: Record<string, any>
}

/** What the page's composables and parts do for one another. */
export interface Commands {
  // the recording
  /** Loads record, transcript and cards of the current id; answers whether it loaded. */
  fetchInfo(options?: { preserveCurrentTab?: boolean }): Promise<boolean>
  /** Asks for the record every 2 s until it is transcribed; with `force` also when it is already. */
  fetchAudioBase(force?: boolean): void
  stopPoll(): void
  /** Opens the current route anew after a failure. */
  reload(): Promise<void>
  /** Asks for a fresh address of the sound. */
  fetchRecord(): Promise<void>
  getCard(): Promise<void>
  /** The id, kind and share that every request about the current recording names. */
  getFetchParams(): Record<string, string | undefined>
  /** Tells outside viewers that this needs the app; true when it did. */
  checkOutsideToast(): boolean

  // the transcript
  fetchAudioBaseText(): Promise<void>
  /** The list on the page, while there is one. */
  attachTranscript(view: TranscriptView | null): void
  /** The sentences are no deep reactive record: change one only here. */
  updateSentence(index: number, change: Partial<TranscriptText>): void
  /** Scrolls to the sentence at or after that moment (ms). */
  transcriptJump(startTime: number): void
  /** The transcript goes to the sentence that sounds, and stays with it. */
  followSound(): void
  searchTranscript(request: TranscriptSearch): void
  /** Lets the user choose a run of sentences; ends in `onChosen` of the options, else in `onShareVoice`. */
  selectSentences(modeOptions?: Record<string, any>, all?: boolean): void
  onAudioCheckHandler(check?: Record<string, any>): void
  onComment(sentence?: TranscriptText, index?: number): void
  onFlag(sentence: TranscriptText): void

  // the player
  play(): void
  pause(): void
  /** Plays from that moment on (ms). */
  playFrom(startTime: number): void
  /** Seconds; on a live reception within the current fragment. */
  seekTo(seconds: number): void
  setRate(rate: number): void
  /** Another recording of the list, or another fragment; counted from 1. */
  onPageChange(position: number): Promise<void>
  /** Goes to the fragment of a real-time step; `starts` also plays it where a paused player stays paused. */
  checkRecord(step: { fileId?: string }, starts?: boolean): Promise<void>
  /** The slider was released there (ms): the video follows. */
  followSlider(ms: number): void
  /** The player has gone on to the next fragment by itself. */
  fragmentPlays(fileId: string): void
  /** Asks for the address of the sound again. */
  refreshSound(): Promise<void>

  // the customer
  getVisitCard(options?: { isShowToast: 'none' }): Promise<void>
  fetchVisitCardFavorite(): Promise<void>
  handleVisitCardFavorite(): Promise<void>
  subVisitStatusConfirm(form: {
    visitType: string
    visitLabel: string
    specialReason: string
  }): Promise<boolean>
  openCustomerDetails(): Promise<void>
  /** Binds the recording to a visit, or to another one. */
  bindVisit(): void
  callTryFn(): void

  // a live reception
  /** Loads what the badge has sent since the last refresh, so that the player has it too. */
  fetchFragments(): Promise<void>
  /** Before the page is left, by its bar or the phone's back. Returns true when the user is asked something first. */
  askBeforeLeaving(): boolean

  // the summaries
  shownSummaries(): SummariesView | null
  /** Goes to the summaries first: they may never have been looked at. */
  inSummaries(act: (view: SummariesView) => void): void
  handleSummaryShare(summary: { summaryId: string; summaryTitle?: string }): void

  // menus and sheets
  handleAction(type: 'bind' | 'reanalyze' | 'moveToRecycle' | 'summary'): void
  openShareDownload(): void
  onShareVoice(choice: SentenceChoice): void
  /** Of a visit recording: its customer, order and special mark. */
  openVisitMenu(): Promise<void>
  cutAudio(): void
  /** Of a reception whose recording is still being uploaded. */
  fragmentMerge(): Promise<void>
  renameAudio(name: string): void
  /** Of a recording of the recording centre whose transcription has failed. */
  retryTranscription(): Promise<unknown>
}
