/** The data sources of each prompt editor, shared with the page that chooses them. */
import { shallowReactive } from 'vue'
import type { DataSourceEntry } from '@/api/template-records'
import { showToast } from '@/platform/dialogs'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { normalizeDataSourceList } from './utils/promptSources'

const editorDataSources = shallowReactive(new Map<string, DataSourceEntry[]>())

export const getEditorDataSources = (editorId: string) => editorDataSources.get(editorId) ?? []

export const setEditorDataSources = (editorId: string, list: unknown) =>
  void editorDataSources.set(editorId, normalizeDataSourceList(list))

export const resetEditorDataSources = (editorId: string) => void editorDataSources.delete(editorId)

/** Adds a source as a prompt tag. Types 1 and 2 always refer to the current project. */
export function insertSlashTag(editorId: string, refType: number, id: unknown, title: unknown) {
  const refId = String((refType === 1 || refType === 2 ? getEstateInfoSync().id : id) ?? '')
  // A bracket would end the tag.
  const name = String(title ?? '').replace(/[[\]]/g, '')
  const list = getEditorDataSources(editorId)
  if (list.some(entry => entry.token && (entry.refId ?? '') === refId && entry.name === name))
    return showToast('该内容已插入')
  const token = `tq:${refType}:${refId}|${name}`
  setEditorDataSources(editorId, [...list, { name, sourceName: name, token, refType, refId }])
  showToast('添加成功')
}
