/** The sample accounts, by whom they belong to. */
export const accounts = {
  consultant: '13800000001',
  manager: '13800000002',
  reception: '13800000003',
  director: '13800000004',
  newcomer: '13800000005',
}
/** One account for each role of the sales module. They work in 江湾壹号, whose menu has the module. */
export const moduleAccounts = {
  teamLeader: '13800000031',
  consultant: '13800000032',
  manager: '13800000035',
  desk: '13800000036',
  admin: '13800000037',
  channelAgent: '13800000038',
  /** Starts in 云栖雅苑. */
  twoRoles: '13800000018',
} as const
/** A name of `accounts`, or the phone number of any sample person. */
export type Account = keyof typeof accounts | `138${string}`

/** How the page test opens a page. What is left out: no query, as the consultant. */
export interface Visit {
  query?: Record<string, unknown>
  /** "nobody": without a session. */
  as?: Account | 'nobody'
  /** A text that stands on the page when it is really there. */
  shows?: string
}

/**
 * The pages of a feature, by route. Each file in tour/ exports one by default; a page that no file names is
 * opened all the same. Several visits open a page several times:
 *
 *   export default {
 *     'qvapp-customer/detail/index': [{ query: { id: customers[0].id } }, { query: { id: 'gone' }, shows: '客户不存在' }],
 *   } satisfies Tour
 */
export type Tour = Record<string, Visit | Visit[]>
