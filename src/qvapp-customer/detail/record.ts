/** What the page makes of the customer's record. */
import type { CustomerRecord, CustomerTagField } from '@/api/customerApi'
import { failureText } from '@/qv-base/http/failure'
import type { DetailFailure } from './state'

/** Popups open the name like any other field: it lies in a class that no list shows. */
export function withNameClass(record: CustomerRecord): CustomerRecord {
  const classes = record.tagClassList
  // Only the first class is looked at: if it is missing or has no fields, the record comes back as
  // it is.
  if (!classes?.[0]?.tags?.length) return record
  const name = {
    fieldId: '0',
    tagName: '客户名称',
    tagValue: record.cusName,
    code: 'name',
    hasComment: false,
    noShow: true,
  }
  return { ...record, tagClassList: [...classes, { name: '', noShow: true, tags: [name] }] }
}

export interface IntentChange {
  currentIntentLevel?: string
  aiIntentLevel?: string
}

/** The record with another intent level, as if it had been loaded anew. */
export function withIntent(record: CustomerRecord, change: IntentChange = {}): CustomerRecord {
  // A level that the change leaves out becomes empty; the record's earlier one is not kept.
  const intentLevel = (change.currentIntentLevel ?? '').trim()
  const aiIntentLevel = (change.aiIntentLevel ?? '').trim()
  // The current level goes before the AI's: ' B ' with 'C' shows 'B', an empty one with 'C' shows
  // 'C'.
  const shown = intentLevel || aiIntentLevel
  const isIntent = ({ code }: CustomerTagField) => code === 'intent_level'
  // Only the first class with such a field is copied and changed. Without one, just the record's
  // two levels change.
  const changed = record.tagClassList?.find(({ tags }) => tags?.some(isIntent))
  const value = {
    tagValue: shown,
    valueShowStr: shown,
    fieldValue: null,
    tagValueList: shown ? [{ valueName: shown }] : [],
  }
  const tagClassList = record.tagClassList?.map(one =>
    one === changed
      ? { ...one, tags: one.tags.map(tag => (isIntent(tag) ? { ...tag, ...value } : tag)) }
      : one,
  )
  return { ...record, intentLevel, aiIntentLevel, tagClassList }
}

/**
 * Code 400, as a number or as text, counts as refused access, and its message decides between
 * switching project and returning to the list. Codes other than that and 'noId' offer a retry.
 */
export function failureOf(answer: { code?: unknown; msg?: string } = {}): DetailFailure {
  const { code, msg } = answer
  if (code === 'noId') return { type: 'empty', msg: '链接里没有客户信息', next: 'list' }
  if (String(code) !== '400') return { type: 'fail', msg: failureText(answer), next: 'retry' }
  const isElsewhere = /切换项目|其他项目/.test(msg ?? '')
  return { type: 'noauth', msg: msg || '客户不存在或已被删除', next: isElsewhere ? 'project' : 'list' }
}
