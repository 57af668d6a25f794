/*
 * Keeps the loaded permissions in storage so that a check needs no request; `loadPankePermissions`
 * has to finish before `pankePermission` can see them.
 */
import { storage } from '@/platform/storage'
import { hasPermissionCode } from '@/utils/cardPermission'
import { getPankePermissions } from '../api/table'
import { pankeStorageKeys } from './storage'

export async function loadPankePermissions() {
  const { data } = await getPankePermissions()
  storage.set(pankeStorageKeys.permission, JSON.stringify(data ?? []))
}

export function pankePermission(code: string): boolean {
  try {
    return hasPermissionCode(JSON.parse(storage.get(pankeStorageKeys.permission) || '[]'), code)
  } catch {
    // Stored text that can't be parsed denies the permission instead of throwing.
    return false
  }
}
