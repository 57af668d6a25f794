/** What the manager's statistics requests return. Each metric fills some of the fields. */
type Figures<Name extends string> = { [Field in Name]?: number | string | null }

export type StatFigure = Figures<
  | 'total'
  | 'value'
  | 'visitNumber'
  | 'totalNumber'
  // In yuan, the first on a total and the second on its parts.
  | 'price'
  | 'totalMoney'
  | 'area'
  | 'ratio'
> & { groundTitleName?: string; titleName?: string; title?: string; trend?: string; remark?: string }

/** A team, a source or a consultant in a ranking. */
export type StatRank = Figures<
  | 'clueNumber'
  | 'addClueNumber'
  | 'liveClueNumber'
  | 'customNumber'
  | 'visitNumber'
  | 'tradeNumber'
  | 'totalNumber'
  | 'returnNumber'
  | 'tradeMoney'
  | 'totalMoney'
  | 'returnMoney'
  | 'area'
  | 'totalArea'
> & {
  /** Sent back to narrow the other figures. */
  onlyId?: string
  name?: string
  teamId?: string
  teamName?: string
  saleId?: string
  saleName?: string
}
