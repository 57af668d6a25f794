/** Reminder rules of a template. */
import { GET, POST, PUT } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { AlertConfig, AlertWays, DataSourceEntry, ReminderUser } from './template-records'

/**
 * `GET`, `POST` and `PUT` are given the whole path in `url`, so the service prefix is already part
 * of it.
 */
const base = `${servicePrefixes.TEMPLATE}/api/template`

export interface AlertRule extends AlertWays {
  templateId: string
  userIds: string[]
  /** 10 is the urge-to-close reminder, 40 any other. */
  type: number
  llm: string
  dataSourceList: DataSourceEntry[]
}
/**
 * The answer is either the bare prompt text or a record with optional fields, so check for a
 * string before reading `llm`, `context` or `content`.
 */
export type DefaultAlertPrompt =
  string | { llm?: string; context?: string; content?: string; dataSourceList?: Partial<DataSourceEntry>[] }

export const fetchAlertConfigs = (templateId: string) =>
  GET<AlertConfig[]>({ url: `${base}/alert/config/list`, params: { templateId } })

export const fetchDefaultAlertPrompt = (params: { industryCode: number; type: number }) =>
  GET<DefaultAlertPrompt>({ url: `${base}/alert/default/llm`, params })

/**
 * `id` is that of the alert config, not of the template. The notification ways and users go along
 * with it.
 */
export const restoreAlertConfig = (params: AlertWays & { id: string; userIds: string[] }) =>
  POST({ url: `${base}/alert/config/restore-default`, params })

export const createAlertConfig = (rule: AlertRule) =>
  POST({ url: `${base}/alert/config/create`, params: { ...rule, template_alert_config: 40 } })

/**
 * Needs the id of an existing config, which `createAlertConfig` does not take. Empty values are
 * sent as well, so a cleared `llm` arrives as "".
 */
export const updateAlertConfig = (params: AlertRule & { id: string }) =>
  PUT({ url: `${base}/alert/config/update`, params, isFormatParams: false })

export const fetchReminderManagers = () => GET<ReminderUser[]>({ url: `${base}/manager/list` })
