/** Records that several of the module's requests share. Any field may be null. */
export type Id = string | number

export interface TreeNode {
  id: Id
  name?: string
  children?: TreeNode[] | null
  /** Consultants only: how many customers they serve. */
  serviceCusCount?: number | null
}

export interface CustomerTag {
  tagId: string
  tagName?: string
  /** 0 or missing: set by hand; 2: found in a recording. */
  tagSource?: number | null
  isSelect?: boolean
}

export interface CustomerTagGroup {
  tagName?: string
  childrenTags?: CustomerTag[] | null
}

export interface JointMember {
  oppId?: Id
  cusId?: Id
  name?: string
}

export interface JointGroup {
  /** Absent when the customer is in no group. */
  groupId?: Id
  master?: JointMember | null
  follower?: JointMember[] | null
}

export interface TeamMember {
  saleId: string
  name?: string
  avatar?: string
  /** One number, or several joined by ",". */
  phone?: string
}

export interface SaleTeam {
  saleTeamId?: Id
  name?: string
  teamName?: string
  userSet?: TeamMember[] | null
}

/** A row of the customer lists. */
export interface CustomerCard {
  oppId?: string
  cusId?: string
  name?: string
  avatar?: string
  /** 1: a company. */
  cusType?: number
  phone?: string
  /** 1: the number has hidden digits. */
  ifHidePhone?: number
  saleId?: string
  saleName?: string
  /** 20 enquiry, 31 first visit, 32 return visit, 40 pledged, 50 subscribed, 60 signed. */
  cusStatus?: number
  /** 0 public pool, 1 following, 2 dustbin, 3 to be assigned. */
  cusStage?: number
  intentLevel?: Id | null
  intentLevelDesc?: string
  oppType?: string
  exemptionLate?: boolean | number
  /** Days until the customer is recycled, and until they are overdue; -1 where that does not apply. */
  overDay?: number | null
  waitExpiredDay?: number | null
  lastLocus?: { locusTime?: string; locusTitle?: string; locusDesc?: string } | null
  tagList?: CustomerTagGroup[] | null
  estateId?: string
  enterpriseName?: string
  /** The share of the profile that is filled in. */
  perfectScale?: number | string | null
  /** 1: pinned. */
  toppingFlag?: number
  assignWay?: string
  /** Of the last move to the public pool. */
  backReason?: string
  backTime?: string
  backCount?: number
  rubbishReason?: string
  latestFollowTime?: string
  latestVisitTime?: string
  latestAssignTime?: string
  jointGroup?: JointGroup | null
  /** What the person is called in the online contents, and who they are there. */
  nickName?: string
  userId?: string
  unionId?: string
  estateClueId?: string
  clueId?: Id
  cluePhone?: string
  knowWayStr?: string[] | string
  addTime?: string
  /** Of clues. */
  tags?: CustomerTag[]
  /** 5: the number may be completed later. */
  status?: number
  followStatusStr?: string
  transStatusStr?: string
  agentFlag?: boolean | number
  /** The newest event. */
  logContent?: string
  /** On clue cards: the clue that the card was made from. */
  clueOriginal?: Record<string, any>
  /** The card's place in a list. */
  rowKey?: string
  /** The phone around the keyword that found it. */
  tidySearchData?: Record<'pre' | 'act' | 'pos', string>
  /** In place of the two times of the card. */
  trackPrimaryValue?: string
  trackSecondaryValue?: string
}

export interface CustomerDetail extends CustomerCard {
  tenantId?: string
  knowWay?: string
}
