import type { Id } from './api/records'

/** In-memory hand-over between the module's pages and popups. */
export const vrzGlobalData = {
  /** The customers or clues that a list has chosen for a batch action. The list empties them afterwards. */
  oppIds: [] as Id[],
  clueIds: [] as Id[],
  /** Written by the consultant's home page for the customer list. */
  _QV_PHONE_CUSTOMERLISTPARAMS: undefined as { openSearch?: boolean } | undefined,
}
