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
  estateClueId?: string
  /** On clue cards: the clue that the card was made from. */
  clueOriginal?: Record<string, any>
  [field: string]: any
}

export interface CustomerDetail extends CustomerCard {
  tenantId?: string
  estateId?: string
  knowWay?: string
  jointGroup?: JointGroup | null
}
