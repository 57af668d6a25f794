import type { CustomerTodo } from '@/api/customerApi'
import type { StartReception } from '@/api/virtualVisit'
import type { VisitQuery } from '@/api/visitScoreApi'
import type { CustomerParam } from '@/qvapp-customer/components/profile'
import type { ScoreOpenRequest } from '@/qvapp-customer/score/scoreRules'
import type { EventPopupOptions } from './components/eventPopup'
import type { SummaryShareRequest } from './summaryShare'
import type { ToolbarMenu } from './toolbar/menus'
import type { IncompleteRecording, MissingRecording, RiskItem, RiskPayload, SliceRequest } from './visitRules'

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

/** The visit that the scores on screen belong to. */
export type ScoreSubject = VisitQuery & { virtuallyVisitId?: string }

export interface SopAsked {
  /** Of the badge service. */
  customerId: string
  todoId?: string
  showIgnore?: boolean
}

/** What the page's parts do for one another. */
export interface Commands {
  /** Loads record and journey anew. Any number of calls meanwhile cost one further pass. */
  refreshCustomerDetail(options?: { selectNewVisit?: boolean }): Promise<void>
  /** Loads the record once; with `silent` the shown one stays when that fails. */
  cusVisitInfo(options?: { silent?: boolean }): Promise<void>
  refreshTodoList(): Promise<void>
  /** After a failure. */
  reloadPage(): void
  /** Returns whether the user may change this customer; else offers to apply for the right. */
  openApplyEditPopup(): Promise<boolean>
  /** The bar's back button and the system's. */
  backNav(): void
  /** Leaves the page. */
  navigateBackFromCustomerDetail(): Promise<void>

  /** With this customer: empty when none runs, undefined until the server has answered. */
  getRunningReception(): StartReception | undefined
  /** The customer's recordings, the newest first; undefined after a failure, which the HTTP layer has shown. */
  getVoiceIds(): Promise<string[] | undefined>

  // the review session
  /** Returns true when a running session has taken the back action. */
  leavePankeSession(): boolean
  /** May the customer's review records be opened? */
  validatePankeRecordEntry(): Promise<boolean>
  /** Returns whether nothing of the review is left to be sent. */
  finishRunningPankeSessionForRedistribute(): Promise<boolean>

  // the menu of the navigation bar
  shareCustomer(): void
  redistributeCustomer(): void
  printCustomer(): void

  // the strip of counters
  openAllCommentPop(): void
  openCollaborators(): void
  openTodo(todo: CustomerTodo): void

  // the journey
  handleRefreshTrack(options: { selectNewVisit: boolean }): Promise<void>
  /** Reloads the journey box, which only the earlier layout has. */
  reflash?(): void
  getActiveVisitId(): string | undefined
  getActiveVisitTimes(): number | undefined
  getActiveTrack(): { visitTime?: string; visit?: { visitTime?: string } } | undefined
  refreshActiveMedicalBeautyCards(): Promise<void>
  refreshCurrentTrackSummary(): Promise<void>
  openNoReasonPop(missing: MissingRecording): void
  /** The journey says whether an order is being forced. */
  onForceOrderStateChange(isForcing: boolean): void
  /** Returns whether the kinds of the journey's track were saved. */
  handleConfirmManualLevel2Popup(choice: { selected: string[]; trackKey: string }): Promise<boolean>

  // visits and what was heard in them
  /** The reception console, for this customer. */
  goVoiceControl(): void
  goAudio(node?: { audioIds?: string[] | string; visitId?: string }): Promise<void>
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
  openSliceVoicePop(request: SliceRequest): void
  openSliceVoicePopF(request: SliceRequest): void
  openRealtimeScorePop(payload: { visitData?: ScoreSubject; popup: ScoreOpenRequest }): void
  getRealtimeScoreVisitId(): string | undefined
  servicescorescoreopen(visitId?: unknown): void
  handleOverviewOpen(link?: { fieldId?: string }): void
  /** One field of the profile. */
  openCustomerPop(param: CustomerParam): void

  // sharing, routes, prediction
  handleSummaryShare(request: SummaryShareRequest): Promise<void>
  handleSummaryDelete(about?: { type?: string }): Promise<void>
  /** Of the journey, after the question. */
  removeCurrentSummary(): Promise<void>
  /** Shows a ready link. */
  showSummaryShare(url: string): void
  handleToolbarRoute(menu: ToolbarMenu): Promise<boolean>
  handleSuperPortrait(): Promise<void>
  /** Starts the prediction: also once its phone dialog has saved the number. */
  analyzeTask(): Promise<void>
  /** What is known of the customer's number; nothing without a record of it. */
  getCustomerPhoneInfo(): Promise<CustomerPhoneInfo | undefined>
  openSuperPortraitPhoneDialog(options: PhoneDialogOptions, context: { internationalAreaCode?: string }): void

  // prompts
  /** Asks the user to act on one event; dropped while another is asked. */
  showEvent(options: EventPopupOptions): void
  openHouseNotes(todo?: Partial<CustomerTodo>): void
  /** The guided review that a reminder is about. */
  showReceptionPopup(asked: SopAsked): Promise<void>
  startSop(): Promise<void>
  openStageManualLevel2TypePopup(payload?: object): void
  /** Opens the memo of a "memo_reminder". */
  onHintTap(todo: CustomerTodo): void
}
