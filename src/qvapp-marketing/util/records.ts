/*
 * Declares the shapes that the marketing requests return and the payloads of the events its pages
 * exchange. Most fields are optional or nullable, so a reader needs a fallback even where a page
 * usually shows a value. The last block adds this area's events to the platform's own event map,
 * which is what types the calls to `events.emit` and `useEvent`.
 */
import type { CustomField, CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import type { CustomerTagGroup, Id } from '@/qvapp-vrz/util/api/records'

export interface RecommendForm {
  form?: CustomFieldGroup[] | null
  /**
   * Part of the data here, whereas the `getFollowForm` response carries it beside `data`.
   */
  oldFields?: unknown
}

export interface ProgressEntry {
  eventDesc?: string
  eventTime?: string
  appRemark?: string
}

/** A customer whom channel staff or a broker reported to the project. */
export interface AgentCustomerReport {
  /**
   * Required because lists use it as their key and a refreshed row is put back by it.
   */
  repId: Id
  repName?: string
  /** Holds "#" when the number is hidden. */
  repPhone?: string
  repAvatar?: string
  hasCompletePhone?: boolean
  /**
   * A repeated report sends this and `agentId` from the row, not from the session.
   */
  repChannelId?: Id
  agentId?: Id
  agentName?: string
  agentPhone?: string
  agentChannel?: string
  followAgentId?: Id
  followAgentName?: string
  saleName?: string
  /**
   * `canReReport` converts this with Number before comparing, and a missing status becomes NaN,
   * which matches none of its codes.
   */
  repShowStatus?: number
  repShowStatusDesc?: string
  dealStatus?: number
  showConfirmCodeFlag?: boolean
  createTime?: string
  repProgressResps?: ProgressEntry[] | null
  repField?: ReportFields | null
}

export type ProfileField = CustomField & { fieldCode?: string; tagName?: string }

export interface ReportFields {
  repBaseFields?: ProfileField[] | null
  repIntentFields?: ProfileField[] | null
  repBusinessFields?: ProfileField[] | null
  parentTags?: (CustomerTagGroup & { fieldName?: string })[] | null
}

export interface FollowGroup {
  /** 0 channel staff, 1 consultants. */
  type: number
  followCount?: number
  visitCount?: number
  follows?:
    | {
        followType?: number
        agentName?: string
        followTime?: string
        remark?: string
        /**
         * Both the file and its image list can be null, so check each level.
         */
        followFile?: { followImgs?: { imgUrl: string }[] | null } | null
      }[]
    | null
}

/** A staff member or a downline broker. */
export interface PersonRow {
  agentId: Id
  agentName?: string
  agentPhone?: string
  avatar?: string
  channelTeamName?: string
  channelRoleName?: string
  /** 1 active, 0 switched off. */
  status?: number
  subordinateCount?: number
  /**
   * With 0 or no count, `openBrokerCustomers` opens nothing.
   */
  repCount?: number
  bindTime?: string
}

export interface SaleInfo {
  saleId: string
  saleName: string
  salePhone: string
}
export interface RecommendResult {
  repId?: Id
  reason?: string
  /**
   * `useReReport` treats a missing flag like false: it shows the failure title with `reason` and
   * emits no refresh.
   */
  flag?: boolean
}

/** Recommenders by their id in the filter's tree; `oldId` is the agent's id. */
export type RecommenderMap = Record<string, { sourceType: number; oldId: Id } | undefined>

export interface RepStat {
  followRepCount?: number
  visitCount?: number
  visitPercent?: number
  dealCount?: number
  dealPercent?: number
}
export interface RecruitStat {
  subordinateCount?: number
  subordinateRepCount?: number
}

/** A member's figures or, for the director, a team's. */
export interface RankRow extends RepStat, RecruitStat {
  agentId?: Id
  agentName?: string
  teamId?: Id
  teamAgentIds?: Id[] | null
}
export interface AgentStat extends RepStat, RecruitStat {
  teammateRankStat?: RankRow[] | null
}

export interface AgentTeam {
  channelTeamId: Id
  channelTeamName?: string
  parentId?: Id
  agents?: { agentId: Id }[] | null
}

/**
 * The imports above make this a module, so the declaration extends the existing `Events` interface
 * instead of declaring the module anew.
 */
declare module '@/platform/events' {
  interface Events {
    allocationBrokerRefreshHandle: undefined
    chooseSaleBack: SaleInfo
    customerDetailsRefresh: { repIds: Id[]; type: 'follow' }
    /** Reports have another consultant. */
    customerRefresh: { repIds: Id[] }
    recommendSuccessGoOnRecommend: undefined
  }
}
