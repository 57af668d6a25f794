import { keep } from '../server/kept'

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
  add(view: Omit<CustomerView, 'count'>) {
    const known = customerViews
      .of(view.vorId)
      .find(({ userId, deviceId }) => userId === view.userId && deviceId === view.deviceId)
    if (known) known.count += 1
    else all.push({ ...view, count: 1 })
  },
}
