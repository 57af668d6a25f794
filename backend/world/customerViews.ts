import { keep } from '../server/kept'
import { customers } from './customers'

/** How often someone has opened a customer: a user by id, a viewer without a session by device. */
export interface CustomerView {
  vorId: string
  userId?: string
  deviceId?: string
  /** What is known of a viewer without a session. */
  device?: string
  count: number
}

const all = keep('customer views', (): CustomerView[] => [
  { vorId: '10100007', userId: '9002', count: 3 },
  { vorId: '10100007', deviceId: '7f3a9c21', device: '微信', count: 2 },
])

export const customerViews = {
  of: (vorId: string) => all.filter(view => view.vorId === vorId),
  add({ count = 1, ...view }: Omit<CustomerView, 'count'> & { count?: number }) {
    const known = customerViews
      .of(view.vorId)
      .find(({ userId, deviceId }) => userId === view.userId && deviceId === view.deviceId)
    if (known) known.count += count
    else all.push({ ...view, count })
  },
}

customers.onMerge((from, into) => {
  for (const view of customerViews.of(from.vorId)) {
    all.splice(all.indexOf(view), 1)
    customerViews.add({ ...view, vorId: into.vorId })
  }
})
