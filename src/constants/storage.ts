/** Values under keys that begin with it outlive signing out. */
export const persistPrefix = '_PERSIST_VALUE_NOT_CLEAR_'
