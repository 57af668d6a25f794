import type { CustomerCard } from './api/records'

/** In this order: `phone` wins over `cluePhone`. */
const cardKeys = Object.entries({
  nickName: 'name',
  avatar: 'avatar',
  knowWayStr: 'knowWayStr',
  addTime: 'addTime',
  cluePhone: 'phone',
  phone: 'phone',
  latestVisitTime: 'latestVisitTime',
  latestAssignTime: 'latestAssignTime',
  estateClueId: 'estateClueId',
  saleName: 'saleName',
})

/** A clue in the shape of a customer card. Keys that the clue lacks stay absent. */
export const clueToCardInfo = (clue: Record<string, any>): CustomerCard => ({
  ...Object.fromEntries(cardKeys.filter(([from]) => from in clue).map(([from, to]) => [to, clue[from]])),
  clueOriginal: clue,
})
