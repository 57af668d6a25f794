import type { Id } from './records'

/** A broker whom the consultant recruited. */
export interface BrokerRecord {
  agentId: Id
  agentName?: string
  agentPhone?: string
  avatar?: string
  recruitTime?: string
}

/** A customer whom such a broker recommended. */
export interface BrokerReport {
  repId?: Id
  repName?: string
  repPhone?: string
  repAvatar?: string
  status?: number
  repTime?: string | number
  agentName?: string
}
