import { reactive } from 'vue'
import type {
  AiVoiceCustomerId,
  CustomerRecord,
  CustomerTodo,
  PankeCustomerId,
  VorId,
} from '@/api/customerApi'
import type { SummaryTemplate } from '@/api/template-api'
import type { SysConfig } from '@/api/virtualVisit'
import type { UserRecord } from '@/qv-base/utils/store'

/** Why the customer cannot be shown, and what the person can do. */
export interface DetailFailure {
  type: 'empty' | 'fail' | 'noauth'
  msg: string
  next: 'retry' | 'list' | 'project'
}

/** The newest interview of the journey. */
export interface VisitRecord {
  recordAndAudio?: unknown
  lastVisitId?: string
  longAudioId?: string
}

export const createState = () =>
  reactive({
    /** The route's query, decoded. */
    options: {} as Record<string, string>,
    vorId: '' as VorId,
    /** Empty until the record has loaded. */
    customerId: '' as AiVoiceCustomerId,
    aiVoiceId: '' as AiVoiceCustomerId,
    pankeId: '' as PankeCustomerId,
    /** In the customer's system outside, which is the second module's `oppId`. */
    thirdId: '',

    /** The customer as loaded, with what has changed here since. Undefined until then. */
    vorData: undefined as CustomerRecord | undefined,
    /** What the list that opened the page knows; shown until the record has loaded or was refused. */
    listRow: undefined as Partial<CustomerRecord> | undefined,
    get title(): string {
      return (this.vorData ?? this.listRow)?.cusName || '客户详情'
    },
    get isAttenCus(): number {
      return Number(this.vorData?.focus ?? 0)
    },
    get valid(): number {
      return Number(this.vorData?.valid ?? 0)
    },
    /** Reloaded more often than the record that they came with. */
    hintList: [] as CustomerTodo[],
    failure: undefined as DetailFailure | undefined,
    isLoading: true,
    /** The first load is over, with the prompts and checks that follow it. */
    isSettled: false,
    /** The server has refused the customer. */
    isGone: false,

    userInfo: {} as Partial<UserRecord> & { vorId?: VorId },
    consultantName: '',
    isManager: false,
    /** The project has guided reviews; undefined until it is known. */
    hasSop: undefined as boolean | undefined,
    permissionCodes: [] as string[],
    /** Of the user on this customer; anything else than the two is no right. */
    authority: '' as '' | 'VIEW' | 'EDIT' | (string & {}),
    /** Undefined until it is known. */
    receiveConfig: undefined as SysConfig | undefined,

    /** The reminder that the page was opened for; cleared once it is answered. */
    todoEntry: { linkCode: '', todoId: '', todoParams: '' },
    activeTab: '',
    /** The earlier layout, which never asks for the kinds of a contact. */
    isEarlierLayout: false,
    /** Some card behind "更多" applies to this customer. */
    hasMoreTab: false,
    /** The avatar's viewer needs the whole page. */
    navHiddenByAvatar: false,
    canRedistribute: false,
    pageisShow: false,
    visitRecord: {} as VisitRecord,
    /** Chosen for the summaries of one record; kept until the journey shows them. */
    chosenTemplates: undefined as { bizId?: string; data: SummaryTemplate[] } | undefined,
  })
export type DetailState = ReturnType<typeof createState>
