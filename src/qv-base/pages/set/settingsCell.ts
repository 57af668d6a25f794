/** Rows of the settings pages, and the one that looks for a newer app. */
import { useTimeoutFn } from '@vueuse/core'
import { reportError } from '@/platform/log'
import { openPage } from '@/platform/pages'
import { hostPicture } from '@/utils/pictures'
import { checkAppUpdate, updateObstacle, type UpdateResult } from '../../utils/updateAppUtils'
import { openWebPage } from '../../webPages'

export interface SettingsCell {
  /** 1 clears the cache, 4 looks for an update; all others are plain rows. */
  id: number
  label: string
  /** A function for what changes while it is on show. */
  value?: string | (() => string)
  /** Address of the picture at the right end. */
  icon?: string
  path?: string
  webview?: string
  /** Opens the web page whose back control leaves at once. */
  directBack?: boolean
  disabled?: boolean
}

export const cacheId = 1
export const updateId = 4

const picture = (name: string) => hostPicture(`/vazaviv/vorane/iVorane/${name}@2x.png`)
export const arrowIcon = picture('arrow-right')
export const loadingIcon = picture('quan-loading')

export const updateRow = (): SettingsCell => ({ id: updateId, label: '检查更新', icon: arrowIcon })

/** `found` stands before the newer version's number. */
export function updateText({ code, data }: UpdateResult, found: string): string {
  if (code < 0) return '检查更新失败'
  if (code === 0 || data?.is_silently) return '已是最新版本'
  return updateObstacle() || `${found}${data?.version ?? ''}`
}

/** Goes through the checking look and is usable again whatever comes. */
export async function checkUpdateInto(row: SettingsCell, found: string, isExplicit = false) {
  if (row.disabled) return
  Object.assign(row, { icon: loadingIcon, value: '检查中', disabled: true })
  const result = await checkAppUpdate(isExplicit).catch(error => {
    reportError('update', error)
    return { code: -1 }
  })
  Object.assign(row, { icon: arrowIcon, value: () => updateText(result, found), disabled: false })
}

export async function openCell({ path, webview, label, directBack }: SettingsCell) {
  if (path) await openPage(path)
  if (!webview) return
  await openWebPage(webview, { view: directBack ? 'direct-back' : 'webview', title: label, configured: true })
}

/** Counts quick taps: true at the seventh that follows the others within 600 ms. */
export function useHiddenEntry(taps = 7, within = 600) {
  let count = 0
  const timer = useTimeoutFn(() => (count = 0), within, { immediate: false })
  return () => {
    timer.stop()
    if (++count >= taps) {
      count = 0
      return true
    }
    timer.start()
    return false
  }
}
