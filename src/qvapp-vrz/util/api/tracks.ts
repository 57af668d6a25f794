/** Records of a customer's or clue's history. Any field may be null. */
export interface LocusRow {
  locusTime?: string
  locusTitle?: string
  locusDesc?: string
}

export interface CirculationRow {
  createTime?: string
  logType?: number
  logContent?: string
}

/** One day of viewed content. */
export interface TraceGroup {
  date?: string
  /** In seconds. */
  totalDurationTimes?: number
  details?: { traceId?: string; typeT?: string; time?: string }[] | null
}

export interface ShareLink {
  avatar?: string
  content?: string
  time?: string
}

export interface TraceDetail {
  links?: ShareLink[] | null
  detail?: { time?: string; event?: string; content?: string; txt?: string }[] | null
}

/** How a clue was reached. */
export interface ClueSource {
  clueType?: number
  clueTypeTime?: string
  saleName?: string
  cognitiveWays?: string[] | null
  ruleName?: string
  pageName?: string
}

/** A clue with its latest view. */
export interface ClueLink {
  clueId?: string
  unionId?: string
  avatar?: string
  nickName?: string
  phone?: string
  /** Empty when the person has viewed nothing. */
  content?: string
  time?: string
  count?: number
}

/** What a visitor did last, on the consultant's home page. */
export interface CustomerTrend {
  customer?: string
  event?: string
  time?: string
}
