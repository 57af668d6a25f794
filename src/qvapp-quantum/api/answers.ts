/** What the data board reads from the statistics service. */
import type { ResistancePointRow, ResistanceText } from '@/api/resistance'
import type { SpeechHitRecord } from '@/api/speechModelApi'
import type { MonthReport } from '../dataQuantum/monthReport'

/**
 * Every named figure may be absent or null, and zero is a real value, so check for null and
 * undefined instead of truthiness. Figures<'rate'> stands for { rate?: number | null }.
 */
type Figures<Name extends string> = { [Field in Name]?: number | null }
/**
 * Rows may be null instead of an empty list, so they need a fallback before they are looped over.
 */
type List<Row> = Row[] | null

interface ModelRow {
  modelId: string
  modelName?: string
}
/**
 * The total is separate from the rows and may be absent, so a missing total does not mean an empty
 * page.
 */
export interface Page<Row> {
  content?: List<Row>
  total?: number
}
export type SpeechRate = { speechId?: string; speechName?: string } & Figures<'rate'>

/**
 * Zero is a valid lastSyncType, so a truthiness test would treat data entered by a consultant as
 * not synced.
 */
interface Synced {
  /** 0 entered by a consultant, 1 from another system, 2 imported. */
  lastSyncType?: number
  lastSyncTime?: string
}
export type VisitFigures = Figures<
  'totalVisit' | 'totalVisitMoM' | 'firstVisit' | 'secondVisit' | 'manyVisit' | 'specialVisit'
>
/**
 * The sync fields sit beside the figures, not inside them, and can be present while visitNumberDTO
 * is null.
 */
export interface VisitStat extends Synced {
  visitNumberDTO?: VisitFigures | null
}
/**
 * Counts and rates are both plain numbers. The type does not tell whether a rate is a fraction or
 * a percentage.
 */
export type FollowFigures = Figures<
  | 'totalFollow'
  | 'totalFollowMoM'
  | 'phoneFollow'
  | 'chatFollow'
  | 'smsFollow'
  | 'wxPhoneFollow'
  | 'addedWechatCustomer'
  | 'notAddedWechatCustomer'
  | 'addedWechatCustomerRate'
  | 'notAddedWechatCustomerRate'
>
export interface FollowStat extends Synced {
  followNumberDTO?: FollowFigures | null
}

/** `total` counts the customers of all groups together. */
type Group = Figures<'count' | 'rate' | 'total'>
/**
 * Each row can repeat the total of all groups, so read it from one row and do not add it up: rows
 * with counts 3 and 7 would both carry 10.
 */
export interface DealStat {
  /** `deal`: 1 pledged, 2 subscribed, 3 signed; only in the drill-down. */
  deals?: List<Group & { deal?: number; dealText?: string }>
}
/**
 * The level is text, unlike the numeric deal stage, so the two kinds of rows need different keys.
 */
export interface IntentStat {
  intentLevels?: List<Group & { intentLevel?: string }>
}
/**
 * These rows bring neither a rate nor a total; a share has to be worked out from the counts.
 */
export interface PortraitStat {
  portraits?: List<{ fieldName?: string } & Figures<'count'>>
}
export interface ResistanceStat {
  resistancePoints?: List<ResistancePointRow>
}

/**
 * Either bound may be missing, which a label built from start and end has to allow for.
 */
export type ReceptionLength = Figures<'start' | 'end' | 'visitNum' | 'visitRate'>
/** `variance`: the industry's benchmark, or the spread between the consultants. */
export type ModelScore = Figures<'rate' | 'variance'> & { updateTime?: string }

/** The figure's name differs between the requests. */
export type StaffFigure = Figures<'statisticData' | 'rate' | 'value' | 'variance'>
/**
 * The figure may sit in any of four fields, so a reader has to know which one its request fills.
 * The avatar can be null as well as absent.
 */
export type StaffFigureRow = StaffFigure & {
  userId?: string
  userName?: string
  avatar?: { url?: string } | null
}
export interface PerformanceStat {
  audioRate?: StaffFigure | null
  userAudioRates?: List<StaffFigureRow>
  pankeRate?: StaffFigure | null
  userPankeRates?: List<StaffFigureRow>
}
/**
 * The per-person rows belong to a separate answer, QualityStaff, so one can be present without the
 * other. PerformanceStat carries both kinds together.
 */
export interface QualityTotals {
  serviceScore?: StaffFigure | null
  visitTimer?: StaffFigure | null
}
export interface QualityStaff {
  serviceScoreList?: List<StaffFigureRow>
  visitTimerList?: List<StaffFigureRow>
}

/** A minus sign marks a figure that has fallen. */
export type UsageFigures = Figures<'usage' | 'review' | 'learn' | 'share' | 'cusComment' | 'audioComment'>
export interface UsageStat {
  user?: UsageFigures | null
  manager?: UsageFigures | null
}

/**
 * Builds a row whose label field has the given name: HitRow<'riskPoint'> is { riskPoint?: string;
 * hitCount?: number | null }.
 */
type HitRow<Name extends string> = { [Field in Name]?: string } & Figures<'hitCount'>
/**
 * Passing four names gives one record with four optional labels, not a union of four records. Each
 * single-label row fits it, and the reader has to find the label that is filled.
 */
export type RankedHit = HitRow<'riskPoint' | 'focusPoint' | 'untradedReason' | 'specialCategory'>

/** By the request's name. Requests that are missing here fill tables, which name the fields themselves. */
export interface QuantumAnswers {
  /**
   * Keys are the request names as they stand, odd spellings included; renaming one here breaks the
   * lookup by name.
   */
  dataVisit: VisitStat
  dataFollow: FollowStat
  dealCard: DealStat
  /** `deal`: the stages together. */
  getDealApi: DealStat & { deal?: Group | null }
  intentCard: IntentStat
  getIntentLevelApi: IntentStat
  portraitInsightCard: PortraitStat
  dataResistancePoint: ResistanceStat
  /**
   * The answer is the list itself, without a wrapping record, and may be null.
   */
  visitStat: List<{ visitLabel?: string } & Figures<'num'>>
  visitTimerStat: List<ReceptionLength>
  avgStat: Figures<'avgVisitTimer' | 'variance'>

  dataJobPerformance: PerformanceStat
  workQualityStat: QualityTotals
  workQualityuserStat: QualityStaff
  dataUsageData: UsageStat
  geUseApi: UsageStat
  reportUserStat: MonthReport

  /**
   * Declared as a plain array, so unlike List the type gives no warning if null arrives.
   */
  pinModelList: ModelRow[]
  communicationModelList: ModelRow[]
  cardStat: ModelScore
  needCardStat: ModelScore
  communicationCardStat: ModelScore
  /**
   * A bare string, not a record with a field of this name as in Synced.
   */
  lastSyncTime: string
  needLastSyncTime: string
  projectSaleStat: Page<SpeechRate>
  demandStat: Page<SpeechRate>
  hotWordsDimensionList: { dimensionId: string; dimensionName: string }[]
  hotWordsStatList: Page<{ speechId?: string; ruleName?: string } & Figures<'num'>>
  riskAllStat: Figures<'num'>
  riskStat: Page<{ speechId?: string; speechName?: string } & Figures<'num'>>
  speechDetailApi: SpeechHitRecord[]
  rhetoricCardStat: Figures<'rhetoricCount' | 'titleCount' | 'exampleCount'>

  /**
   * The total may be text, so convert it before calculating: "12" + 1 would give "121".
   */
  getAttantionTotaleApi: { total?: number | string }
  geAttentionAIApi: { aiAnalysis?: string | null }
  geAttentionListApi: { contents?: ResistanceText[] | null; more?: boolean }

  /**
   * The spelling is totalMom here but totalVisitMoM in VisitFigures, so the two answers cannot
   * share one reader unchanged.
   */
  lunexVisitCustomerTotal: Figures<'total' | 'totalMom' | 'firstVisit' | 'returnVisit'>
  lunexDealCustomerStats: Figures<
    | 'dealTotal'
    | 'firstDealCount'
    | 'returnDealCount'
    | 'untradedCount'
    | 'firstDealRate'
    | 'returnDealRate'
    | 'dealRate'
  >
  lunexFocusCard: List<HitRow<'focusPoint'>>
  lunexUntradedReasonCard: List<HitRow<'untradedReason'>>
  lunexSpecialVisitCard: List<HitRow<'specialCategory'>>
  /**
   * Unlike the three lists above, this answer wraps its rows in a record, next to the overall
   * number of hits.
   */
  lunexRiskCard: Figures<'totalHitCount'> & { riskList?: List<HitRow<'riskPoint'>> }
  lunexRecordingExecutionCard: Figures<
    'expectedCount' | 'recordedCount' | 'missedCount' | 'recordingRate' | 'avgMinutes'
  >
  lunexPankeExecutionCard: Figures<
    'expectedPankeTotal' | 'completedPankeRate' | 'untradedPankeRate' | 'tradedPankeRate'
  >
  lunexPlanExecutionCard: Figures<'planCount' | 'openedCount' | 'clickCount' | 'planRate' | 'openRate'>
  lunexGoldenUsageCard: Figures<'accessCount' | 'durationSeconds'>
  vorclawUsageCard: Figures<'creditSpent' | 'accessCount' | 'conversationRounds'>
}
