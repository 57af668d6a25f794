/** Entrances that the user pins in a project: customers, pages and shortcuts. */
import { withReread } from '@/composables/useReread'
import { masked } from '@/platform/masked'
import { openPage } from '@/platform/pages'
import { serviceGet, servicePost, type ServiceOptions } from '@/qv-base/http/serviceRequest'
import { appConfigPrefix } from '@/qv-base/utils/gutils'
import { safeCustomReport } from '@/qv-base/utils/logs'

export interface PinnedEntrance {
  estateId?: string
  type: 'CUSTOMER' | 'PAGE' | 'GROUP' | (string & {})
  name: string
  path: string
  source: string
  /** An existing hidden pin of the same path; empty for a new one. */
  topUpId?: string
  bizId?: string
  icon?: any
  /** JSON text of further query values. */
  params?: string
  /** The pin's own id, as the server lists it. */
  id?: string
  /** 2: the user may rename it. */
  preset?: number
  [field: string]: any
}

export interface ProjectShortcut {
  id: string
  name: string
  icon?: { url?: string }
  label?: string[]
  remark?: string
  topUp?: boolean
  topUpId?: string
  [field: string]: any
}

const prefix = appConfigPrefix
const pins = '/app/page-config/top-up'

/** Returns whether it worked; the request layer has said why not. */
async function change(options: ServiceOptions, withLoading: boolean, report: Record<string, unknown>) {
  const send = () => servicePost({ prefix, ...options })
  const { error } = await withReread(() => (withLoading ? masked('', send) : send()))
  if (error) return false
  safeCustomReport({ eventType: 'button_click' }, report)
  return true
}

export const saveTopUp = (entrance: PinnedEntrance, withLoading = true) =>
  change(
    { url: `${pins}/save?estateId=${encodeURIComponent(entrance.estateId ?? '')}`, params: entrance },
    withLoading,
    { button_title: '添加置顶入口', content2: '单个客户' },
  )

export const cancelTopUp = (
  { appTopUpId, estateId }: { appTopUpId: string; estateId: string },
  withLoading = true,
  reportTitle = '取消置顶入口',
) =>
  change(
    { url: `${pins}/cancel:${encodeURIComponent(appTopUpId)}?estateId=${encodeURIComponent(estateId)}` },
    withLoading,
    { button_title: reportTitle },
  )

/** The pin of a page. `ifHidden` false: pinned and shown; true: there is a record, but it is not shown. */
export async function getTopUpConfig(params: {
  path: string
  estateId: string
}): Promise<{ id: string; ifHidden: boolean } | undefined> {
  const { data, error } = await serviceGet<{ id?: string; ifHidden?: boolean }>({ prefix, url: pins, params })
  if (error) throw error
  return data?.id ? { id: data.id, ifHidden: Boolean(data.ifHidden) } : undefined
}

export interface PinTopConfig {
  pinTopUps?: PinnedEntrance[]
  displayConfig?: { customerApplicationDisplay?: boolean }
}

/** All pins of the user in the project. */
export const getPinTopConfig = (params: { estateId: string }) =>
  serviceGet<PinTopConfig>({ prefix, url: `${pins}/list`, params })

export const goToPinTopConfig = () => openPage('/pages/pin-top-config/index')

export interface ShortcutCategory {
  categoryId: string
  categoryName: string
  shortcuts?: ProjectShortcut[]
  [field: string]: any
}

const shortcutsOf = (projectId: string) => `/app-shortcut/${encodeURIComponent(projectId)}`

export const getShortcutGroupsByCategory = (projectId: string) =>
  serviceGet<ShortcutCategory[]>({ prefix, url: `${shortcutsOf(projectId)}/group-by-category` })

export const getShortcutGroupsBySource = (projectId: string) =>
  serviceGet<ShortcutCategory[]>({ prefix, url: `${shortcutsOf(projectId)}/group-by-source` })

export const pinShortcut = (projectId: string, params: { shortcutId: string }) =>
  servicePost({ prefix, url: `${shortcutsOf(projectId)}/to-top-up`, params })

/** Takes a pin away like `cancelTopUp`, and answers what the server says. */
export const unpinShortcut = (params: { estateId: string; appTopUpId: string }) =>
  servicePost({
    prefix,
    url: `${pins}/cancel:${encodeURIComponent(params.appTopUpId)}?estateId=${encodeURIComponent(params.estateId)}`,
    params,
  })
