/** What the customer forms read of a record and its fields, and what the edit form sends. */
import type { CustomerRecord, CustomerUpdate } from '@/api/customerApi'
import { formatDate } from '@/utils/date'
import { trimmedText } from '@/utils/looseFields'
import {
  mergedTags,
  savedTags,
  type FieldConfig,
  type FieldTag,
  type PortraitField,
} from '@/utils/portraitFields'

/** The form has rows of its own for these fields. */
const ownRows = ['intent_level', 'deal_status']
export const portraitConfig = (config: readonly FieldConfig[]) =>
  config.filter(({ status, fieldCode }) => status !== 0 && !ownRows.includes(fieldCode ?? ''))

export const dealStages = ['未成交', '认筹', '认购', '签约'].map((label, value) => ({
  label,
  value: String(value),
}))
/** The times of the stages, each from its stage on. */
export const dealTimes = [
  { key: 'reserveTime', label: '认筹时间', stage: 1 },
  { key: 'subscribeTime', label: '认购时间', stage: 2 },
  { key: 'signTime', label: '签约时间', stage: 3 },
] as const

export interface BaseForm {
  cusName: string
  intentLevel: string
  dealStatus: string
  reserveTime: string
  subscribeTime: string
  signTime: string
}

export const tagsOf = ({ tagClassList }: CustomerRecord): FieldTag[] =>
  (tagClassList ?? []).flatMap(({ tags }) =>
    (tags ?? []).map(({ tagName, tagValue, valueId }) => ({ tagName, tagValue, valueId })),
  )

interface OwnerNames {
  consultantName?: string
  ownerName?: string
  saleName?: string
  userName?: string
  consultant?: { name?: string; userName?: string } | null
}

/** Records of several services name the owner in their own ways. */
export function ownerNameOf(record: OwnerNames & { customer?: OwnerNames | null }): string {
  for (const one of [record, record.customer ?? {}]) {
    const { consultantName, ownerName, saleName, userName, consultant } = one
    const name = [consultantName, ownerName, saleName, userName, consultant?.name, consultant?.userName].find(
      trimmedText,
    )
    if (name) return trimmedText(name)
  }
  return '未知'
}

const stageOf = (status: unknown) => {
  const text = trimmedText(status)
  const stage = dealStages.find(({ label, value }) => value === text || label === text)
  return stage?.value ?? '0'
}

export function baseFormOf(record: CustomerRecord): BaseForm {
  const tags = tagsOf(record)
  const timeOf = ({ key, label }: (typeof dealTimes)[number]) =>
    formatDate(trimmedText(record[key] || tags.find(tag => tag.tagName === label)?.tagValue))
  const [reserveTime, subscribeTime, signTime] = dealTimes.map(timeOf)
  return {
    cusName: trimmedText(record.cusName),
    intentLevel: trimmedText(record.intentLevel).toUpperCase(),
    dealStatus: stageOf(record.dealStatus),
    reserveTime,
    subscribeTime,
    signTime,
  }
}

/** The times of stages that the customer has not reached are those of `others`, or empty. */
const reachedTimes = (form: BaseForm, others?: BaseForm): BaseForm => ({
  ...form,
  ...Object.fromEntries(
    dealTimes
      .filter(({ stage }) => stage > Number(form.dealStatus))
      .map(({ key }) => [key, others?.[key] ?? '']),
  ),
})

export interface EditedCustomer {
  vorId: string
  newPhone: string
  internationalAreaCode: string
  form: BaseForm
  loadedForm: BaseForm
  fields: readonly PortraitField[]
  loadedTags: readonly FieldTag[]
}

/** The customer's own save: every field that says something, and those that were emptied. */
export function updateBody(edited: EditedCustomer): CustomerUpdate {
  const { vorId, newPhone, internationalAreaCode, form, loadedForm, fields, loadedTags } = edited
  // Times of a stage that was taken back go with it; all others stay as they were.
  const base = reachedTimes(form, form.dealStatus === loadedForm.dealStatus ? loadedForm : undefined)
  return {
    vorId,
    newPhone,
    internationalAreaCode,
    ...base,
    cusName: form.cusName.trim(),
    tags: savedTags(fields, loadedTags),
  }
}

/** This customer goes into another one, who keeps the own data and takes the number and what was changed here. */
export function mergeBody(edited: EditedCustomer, target: CustomerRecord): CustomerUpdate {
  const { vorId, newPhone, internationalAreaCode, form, fields, loadedTags } = edited
  const base = reachedTimes(baseFormOf(target))
  return {
    vorId: target.vorId,
    delVorId: vorId,
    newPhone: (newPhone.includes('*') && target.cusPhone) || newPhone,
    internationalAreaCode,
    ...base,
    cusName: base.cusName || form.cusName.trim(),
    tags: mergedTags(fields, loadedTags, tagsOf(target)),
  }
}
