/** Set to true in the app's global data to make the badge home reload its list. */
export const AV_AICARDLISTREFRESH = 'AV_AICARDLISTREFRESH'

export const getAvatarUrl = (record?: { avatar?: { url?: string } | null } | null) => record?.avatar?.url
