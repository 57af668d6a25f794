import type { CustomerTagField, CustomerTodo } from '@/api/customerApi'
import type { StartReception } from '@/api/virtualVisit'
import type { EventPopupOptions } from './components/eventPopup'
import type { SummaryShareRequest } from './summaryShare'
import type { ToolbarMenu } from './toolbar/menus'
import type { IncompleteRecording, RiskItem, RiskPayload, SliceRequest } from './visitRules'

export interface CustomerPhoneInfo {
  phone: string
  /** Complete, so it can be dialled. */
  isFull: boolean
  isVirtual: boolean
  /** The known digits of a masked number, and how many lack between them. */
  prefix: string
  suffix: string
  missingCount: number
  /** Only the whole number will do. */
  forceFullInput: boolean
  internationalAreaCode: string
  phoneReg: RegExp
}
export interface PhoneDialogOptions {
  prefix?: string
  suffix?: string
  missingCount?: number
  isFull?: boolean
  phone?: string
  forceModify?: boolean
  confirmText?: string
  descText?: string
  showToggle?: boolean
  phoneReg?: RegExp
  submitMode?: 'modify' | 'confirm'
  blockOriginalVirtual?: boolean
  emptyText?: string
}

export interface SopAsked {
  /** Of the badge service. */
  customerId: string
  todoId?: string
  showIgnore?: boolean
}

/**
 * What the page's composables do for one another. A part adds its own by declaration merging (see context.ts);
 * what stands here with "?" is called by the page where a part offers it.
 */
export interface Commands {
  /** Loads record and journey anew. Any number of calls meanwhile cost one further pass. */
  refreshCustomerDetail(options?: { selectNewVisit?: boolean }): Promise<void>
  /** Loads the record once; with `silent` the shown one stays when that fails. */
  cusVisitInfo(options?: { silent?: boolean }): Promise<void>
  refreshTodoList(): Promise<void>
  /** After a failure. */
  reloadPage(): void
  /** Prompts for the most urgent reminder, after each load of the record. */
  handleTodoList?(): Promise<void>
  /** What the user may do with this customer. */
  getUserAuthority(): Promise<string>
  /** Returns whether the user may change this customer; else offers to apply for the right. */
  openApplyEditPopup(): Promise<boolean>
  /** The bar's back button and the system's. */
  backNav(): void
  /** Leaves the page. */
  navigateBackFromCustomerDetail(): Promise<void>

  /** While the page loads. */
  getAudios?(): void
  /** Is a reception with this customer running? */
  checkStartReceive?(): Promise<void>
  /** Whether the user takes part in it. */
  isOwnReception?(): boolean
  getRunningReception?(): StartReception | undefined
  /** The customer's recordings, the newest first. */
  getVoiceIds(): Promise<string[]>

  // the review session
  /** While the page loads, in this order. */
  initPankeSession?(): Promise<void>
  handlePankeEntryAction?(): void
  /** First of all when the page shows. */
  syncPankeSessionOnShow?(): void
  /** Returns true when a running session has taken the back action. */
  leavePankeSession?(): boolean
  /** May the customer's review records be opened? */
  validatePankeRecordEntry?(): Promise<boolean>

  // the menu of the navigation bar: an entry without its command is not shown
  shareCustomer?(): void
  redistributeCustomer?(): void
  printCustomer(): void
  /** Sets `canRedistribute`; asked again on every show. */
  refreshRedistributePermission?(): void

  // the strip of counters: likewise
  openAllCommentPop?(): void
  openCollaborators?(): void
  openTodo(todo: CustomerTodo): void

  // the journey
  handleRefreshTrack?(options: { selectNewVisit: boolean }): Promise<void>
  /** Of the journey box. */
  reflash?(): void
  getActiveVisitId?(): string | undefined
  getActiveVisitTimes?(): number | undefined
  getActiveTrack?(): { visitTime?: string; visit?: { visitTime?: string } } | undefined
  refreshActiveMedicalBeautyCards?(): Promise<void>
  refreshCurrentTrackSummary?(): Promise<void>

  // the voice-sales session knows with whom the user is
  startVoiceSalesCustomerVisit?(): void
  stopVoiceSalesCustomerVisit?(): void

  /** Returns whether the kinds of the journey's track were saved. */
  handleConfirmManualLevel2Popup?(choice: { selected: string[]; trackKey: string }): Promise<boolean>

  // visits and what was heard in them
  /** The reception console, for this customer. */
  goVoiceControl(): void
  goAudio(node?: { audioIds?: string[] | string }): Promise<void>
  openLastVisitBindPop(item?: { virtuallyVisitId?: string }): Promise<void>
  /** Asks first, by `virtuallyVisitId` and `visitId`. */
  openRecordTryPop(id: string, about?: IncompleteRecording): void
  openRestoreVisit(visitId: string): void
  /** Returns whether it was accepted, so that the form may close. */
  subVisitStatusConfirm(
    visitId: string,
    form: { visitType: string; visitLabel: string; specialReason: string },
  ): Promise<boolean>
  showRiskPop(payload: RiskPayload | RiskItem[]): void
  openFkPop(item: RiskItem): Promise<void>
  openSliceNoComnentVoicePop(params: Partial<SliceRequest>): void
  /** The passages of a risk, with comments, and those of a selling point. */
  openSliceVoicePop?(request: SliceRequest): void
  openSliceVoicePopF?(request: SliceRequest): void
  getRealtimeScoreVisitId?(): string | undefined
  servicescorescoreopen(visitId?: unknown): void
  handleOverviewOpen(link?: { fieldId?: string }): void
  /** One field of the profile. */
  openCustomerPop?(param: {
    type: 'customerinfo' | (string & {})
    fieldId: string
    noShow: boolean
    field: CustomerTagField
    targetName: string
  }): void

  // sharing, routes, prediction
  handleSummaryShare(request: SummaryShareRequest): Promise<void>
  handleSummaryDelete(about?: { type?: string }): Promise<void>
  /** Of the journey, after the question. */
  removeCurrentSummary?(): Promise<void>
  /** Shows a ready link. */
  showSummaryShare?(url: string): void
  handleToolbarRoute(menu: ToolbarMenu): Promise<boolean>
  handleSuperPortrait(): Promise<void>
  /** Starts the prediction: also once its phone dialog has saved the number. */
  analyzeTask(): Promise<void>
  /** What is known of the customer's number; nothing without a record of it. */
  getCustomerPhoneInfo?(): Promise<CustomerPhoneInfo | undefined>
  openSuperPortraitPhoneDialog?(
    options: PhoneDialogOptions,
    context: { internationalAreaCode?: string },
  ): void

  // prompts
  /** Asks the user to act on one event; dropped while another is asked. */
  showEvent?(options: EventPopupOptions): void
  openHouseNotes(todo?: Partial<CustomerTodo>): void
  /** The guided review that a reminder is about. */
  showReceptionPopup(asked: SopAsked): Promise<void>
  startSop(): Promise<void>
  openStageManualLevel2TypePopup(payload?: object): void
  /** Opens the memo of a "memo_reminder". */
  onHintTap?(todo: CustomerTodo): void
}
