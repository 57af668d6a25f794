/** Set to true in the app's global data to make the badge home reload its list. */
export const AV_AICARDLISTREFRESH = 'AV_AICARDLISTREFRESH'

/** ms in which a button that has just appeared takes no taps: a finger may be on its way to what was there before. */
export const settleMs = 500

export const getAvatarUrl = (record?: { avatar?: { url?: string } | null } | null) => record?.avatar?.url
