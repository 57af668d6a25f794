/** Records of the reception desk's requests. Any field may be null. */
import type { CustomerTagGroup, Id } from './records'

export interface VisitListItem {
  visitId: string
  phone?: string
  phones?: string[] | null
  status?: number | string
  repId?: string
  saleId?: string
  saleName?: string
  oppId?: string
  cusId?: string
  remarkName?: string
  ifHidePhone?: boolean | number
  sameHiddenPhoneMatch?: boolean
  /** The report of a draft. */
  tempRepId?: string
  registerAway?: string
  visitTime?: string
  receiveStart?: string
  /** 1: a badge recording is bound. */
  recordStatus?: number | string
}

/** The last visit of a phone number. */
export interface VisitPhoneRecord {
  status?: number | string | null
  oppId?: string
  oppType?: string
  remarkName?: string
  phone?: string
  gender?: number
  channelId?: Id
  channelName?: string
  saleId?: Id
  saleName?: string
  salePhone?: string
  knowWay?: Id
  knowWayDetail?: string
  registerAway?: string
  visitCount?: number
  visitFollowCount?: number
  visitFollowSnapshots?: { followTime?: string }[] | null
}

interface VisitAgent {
  agentId?: Id
  agentName?: string
  agentPhone?: string
  agentChannel?: string
  parentAgents?: { parentAgentIden?: string; parentAgentName?: string; parentAgentPhone?: string }[] | null
}

export interface BadgeRecording {
  recordId: Id
  recordDate?: string
  recordEnd?: string
  recordEndDate?: string
  filePath?: string
  /** Already bound to the visit. */
  disabled?: boolean
}

export interface VisitDetail extends VisitPhoneRecord, VisitAgent {
  visitId?: string
  cusId?: string
  repId?: string
  /** The number as it was registered. */
  visitPhone?: string
  saleAvatar?: string
  /** The customer's serving consultant. */
  svcSaleId?: Id
  registerTime?: string
  allotTime?: string
  receiveStart?: string
  receiveEnd?: string
  followCreateTime?: string[] | null
  recordList?: BadgeRecording[] | null
  tagList?: CustomerTagGroup[] | null
  ifDuty?: number | boolean
}

export interface AgentReportInfo extends VisitAgent {
  repId?: string
  agentSubChannel?: string
  repTime?: string
  /** 0 no protection, 1 running, 2 ended. */
  interceptStatus?: number
  /** The end of the protection. */
  delayTime?: string
  judgeStatus?: number
  repStatus?: number
}

export interface AgentReportRecord extends AgentReportInfo {
  estateName?: string
  repName?: string
  repPhone?: string
  repAvatar?: string
  saleId?: Id
  saleName?: string
  salePhone?: string
  channelId?: Id
  channelName?: string
  knowWay?: Id
  knowWayDetail?: string
  sourceChannel?: string
  repField?: { parentTags?: CustomerTagGroup[] | null } | null
}

export interface ChannelReportItem {
  reportInfo?: AgentReportInfo | null
  /** Set when the desk has to judge the report. */
  ruleJudgment?: number | boolean | string
}

export interface AgentReportCheck extends ChannelReportItem {
  phone?: string
  /** 2 protected, 3 valid, 4 and 5 the number must be completed (5: possibly later); others are refusals. */
  status?: number
  title?: string
  desc?: string
  isCreatedReceive?: boolean
  crmData?: VisitPhoneRecord | null
}

export interface MatchingReport {
  oppId?: string
  repId?: string
  repName?: string
  oppType?: string
  repPhone?: string
  repPhones?: string[] | null
  saleId?: string
  saleName?: string
  channelName?: string
}

/** A consultant in the pickers and the sign list. */
export interface ConsultantRow {
  saleId: string
  name?: string
  phone?: string
  avatar?: string
  saleType?: number
  saleSchedualStatus?: number
  signStatus?: boolean
  signTime?: string
  todayReceiveCount?: number
  enableReceive?: boolean
  enableModify?: boolean
  unableReason?: string
  trueUnableReason?: string
}

export interface ConsultantTeam {
  name?: string
  teamName?: string
  userSet?: ConsultantRow[] | null
}

/** A visit with the badge recordings that overlap it. */
export interface RecordingGroup {
  visitId?: string
  cusName?: string
  phone?: string
  visitStartDate?: string
  visitEndDate?: string
  recordList?: BadgeRecording[] | null
}
