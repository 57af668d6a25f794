/** The analytics plug-in and the open catalogue of events that features fire. */
import { analytics } from '@/platform/analytics'
import { reportError } from '@/platform/log'
import { maskSecrets } from '@/platform/mask'
import { isRecord } from './looseFields'

function trackAnalyticsEvent(name: string, data: Record<string, unknown> = {}) {
  try {
    analytics.onEventObject(name, JSON.stringify(maskSecrets(data)))
  } catch (error) {
    reportError('analytics', error, name)
  }
}

type EventGroup = Record<string, (...details: any[]) => void>

const asRecord = (details: unknown[]) => {
  const [first] = details
  return isRecord(first) && details.length === 1 ? first : details.length > 0 ? { details } : {}
}

const eventGroup = (group: string) =>
  new Proxy({} as EventGroup, {
    get:
      (_, member) =>
      (...details: unknown[]) =>
        trackAnalyticsEvent(`${group}_${String(member)}`, asRecord(details)),
  })

const groups = new Map<string, EventGroup>()

/** `analyticsEvents.Group.member(...)` sends "Group_member"; any group and member exists, none throws or waits. */
export const analyticsEvents = new Proxy({} as Record<string, EventGroup>, {
  get(_, name) {
    const group = String(name)
    if (!groups.has(group)) groups.set(group, eventGroup(group))
    return groups.get(group)
  },
})
