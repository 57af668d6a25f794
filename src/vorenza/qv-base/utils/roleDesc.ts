/*
 * Looks up a role's description and picture, with an empty string as the last resort.
 */
import type { RoleConf } from '../utils/storage'

export const getRoleDesc = (roleConf: RoleConf | undefined, roleCode = 'OTHER'): string =>
  roleConf?.[roleCode]?.desc ?? ''

/**
 * An empty picture also falls back to OTHER's.
 */
export const getRoleImg = (
  roleConf: RoleConf | undefined,
  roleCode = 'OTHER',
  kind: 'img' | 'bigImg' = 'img',
): string => roleConf?.[roleCode]?.[kind] || roleConf?.OTHER?.[kind] || ''
