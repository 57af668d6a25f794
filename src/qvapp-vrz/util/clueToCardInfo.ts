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

/** A clue in the shape of a customer card. Empty fields are left out, so that an empty `phone` doesn't hide `cluePhone`. */
export const clueToCardInfo = (clue: Record<string, any>): CustomerCard => ({
  ...Object.fromEntries(
    cardKeys.filter(([from]) => (clue[from] ?? '') !== '').map(([from, to]) => [to, clue[from]]),
  ),
  clueOriginal: clue,
})
