/** Values under keys that begin with it outlive signing out. */
export const persistPrefix = '_PERSIST_VALUE_NOT_CLEAR_'

/** What the user has typed and not sent. It outlives a session that the server ends, but not signing out. */
export const draftKeys = {
  customer: '_QV_CUSTOMER_CREATE_DRAFT',
  chat: '_QV_CHAT_DRAFTS',
  unsentMessages: '_QV_CHAT_UNSENT',
} as const

/** Like a recording, a memo that could not be sent waits for its owner, also after signing out. */
export const unsentMemosKey = '_QV_MEMO_UNSAVED'
