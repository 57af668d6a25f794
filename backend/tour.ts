/** The sample accounts, by whom they belong to. */
export const accounts = {
  consultant: '13800000001',
  manager: '13800000002',
  reception: '13800000003',
  director: '13800000004',
  newcomer: '13800000005',
}
export type Account = keyof typeof accounts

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
