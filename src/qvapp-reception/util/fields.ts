/*
 * Builds the rows of the visit form from configuration, stored values and page data, and turns the
 * rows back into a request body. buildVisitForm completes the configured fields by column, adds a
 * row for the visit's source and sorts them into named groups. visitFormToPayload flattens those
 * groups and chooses a payload key by the same column names, so a new special column usually needs
 * a branch in both. The card number travels on the card type row in both directions.
 */
import {
  type CustomField,
  type CustomFieldGroup,
  fieldFormat,
  type FieldOption,
} from '@/qvapp-vrz/components/customFromItem/fields'
import type { CustomerTag, CustomerTagGroup, Id, TreeNode } from '@/qvapp-vrz/util/api/records'

export interface VisitFieldConfig {
  cusOppFields?: CustomField[] | null
  /** The visitor's stored values. The know-way is stored as its id and path joined by "$$". */
  cusUsedOppFields?: { fieldId?: Id; fieldValue?: any }[] | null
  dealStatus?: number
}

export const visitFollowType = 20

const visitFormGroups = [
  { id: 11, name: '基础信息' },
  { id: 21, name: '意向信息' },
  { id: 25, name: '客户属性' },
  { id: -1, name: '企业信息' },
]

/**
 * Columns that can't be edited for a follow type, except on the detail page, where enableEdit is
 * true regardless.
 */
const lockedColumnsByFollowType: Record<number, string[] | undefined> = {
  20: ['phone'],
  30: ['phone'],
  50: ['phone'],
}

export interface VisitFormSources {
  followType: number
  pageType?: string
  /** What the page knows about the visitor, by column. */
  form: Record<string, any>
  source: { id?: Id; value?: string }
  knowWayList: TreeNode[]
  tagList: CustomerTagGroup[]
  selectedTags: CustomerTagGroup[]
}

/** A stored value wins over the configured default, and both over what the page knows. */
export function buildVisitForm(config: VisitFieldConfig, sources: VisitFormSources): CustomFieldGroup[] {
  const { followType, pageType, form, source } = sources
  const configured = config.cusOppFields ?? []
  // Ids are compared as text, so a stored '7' finds a configured 7. If an id occurs twice, the
  // later value wins.
  const stored = new Map((config.cusUsedOppFields ?? []).map(one => [String(one.fieldId), one.fieldValue]))
  const storedOf = (field?: CustomField) => field && stored.get(String(field.fieldId))

  function complete(given: CustomField): CustomField {
    const column = given.colName ?? ''
    // The chain uses ||, so an empty text falls through to the next source: stored '' with default
    // 'A' gives 'A'. A numeric 0 would fall through as well.
    const field = {
      ...given,
      fieldValue: storedOf(given) || given.fieldValue || form[column] || '',
      enableEdit: pageType === 'detail' || !lockedColumnsByFollowType[followType]?.includes(column),
    }
    switch (column) {
      case 'tag':
        return {
          ...field,
          fieldFormat: fieldFormat.tag,
          fieldValue: sources.selectedTags,
          fieldValues: sources.tagList,
        }
      case 'phone':
        return { ...field, fieldFormat: fieldFormat.phone }
      case 'gender':
        return { ...field, fieldFormat: fieldFormat.gender }
      case 'cardType':
        // The card number has its own configured field, whose stored value is attached here.
        // Without a chosen type the first option is preselected.
        return {
          ...field,
          fieldFormat: fieldFormat.idNumber,
          fieldName: '证件号码',
          fieldValue: field.fieldValue || (field.fieldValues?.[0]?.fieldValue ?? ''),
          cardNo: storedOf(configured.find(one => one.colName === 'cardNo')) ?? '',
        }
      case 'knowWay': {
        // '62$$线下-路过' gives otherId '62' and the path as value. Text without the separator becomes
        // the id with an empty path. Defaults and page data are passed over, since they replace
        // just the value built above.
        const [otherId = '', fieldValue = ''] = String(storedOf(given) ?? '').split('$$')
        return {
          ...field,
          fieldFormat: fieldFormat.knowWay,
          fieldValues: sources.knowWayList,
          otherId,
          fieldValue,
        }
      }
      default:
        return field
    }
  }

  // The source's name is shown only together with an id; a name alone leaves both empty.
  const sourceField: CustomField = {
    fieldId: source.id || '',
    fieldName: '来源',
    fieldValue: (source.id && source.value) || '',
    fieldFormat: fieldFormat.single,
    fieldType: 1,
    fieldClassify: 11,
    required: 0,
    colName: 'channel',
    enableEdit: false,
  }
  const fields = [...configured.filter(field => field.colName !== 'cardNo').map(complete), sourceField]
  // Number() lets a classify of '25' match group 25. Fields of an unlisted classify disappear, and
  // so do groups left without rows.
  return visitFormGroups
    .map(group => ({ ...group, data: fields.filter(field => Number(field.fieldClassify) === group.id) }))
    .filter(group => group.data.length)
}

/**
 * Columns sent as dynamic fields; the empty text stands for a field without a column name.
 */
const dynamicColumns = ['', 'enterpriseName', 'enterpriseCode', 'remark']

export function visitFormToPayload(groups: readonly CustomFieldGroup[]) {
  const payload = { dynamicFields: [] } as {
    /** Missing where the form has no field for them. */
    tags?: CustomerTag[]
    dynamicFields: object[]
    [column: string]: any
  }
  for (const field of groups.flatMap(group => group.data ?? [])) {
    const { fieldId, fieldName, fieldValue } = field
    const column = field.colName ?? ''
    // Rows hold the option's text while the server gets its key, so the key is looked up by text.
    // Without options or a match it is undefined.
    const code = (field.fieldValues as FieldOption[] | null | undefined)?.find(
      option => option.fieldValue === fieldValue,
    )?.fieldKey
    // An empty level sends '-2', and a text that no option has sends '-1'. The ?? keeps a key of
    // 0.
    if (column === 'intentLevel') payload.intentLevel = fieldValue ? (code ?? '-1') : '-2'
    else if (column === 'gender') payload.gender = code ?? ''
    else if (column === 'cardType')
      Object.assign(payload, { cardType: code ?? '', cardNo: field.cardNo ?? '' })
    else if (['name', 'phone', 'addr'].includes(column)) payload[column] = fieldValue
    else if (column === 'tag')
      payload.tags = ((fieldValue || []) as CustomerTagGroup[]).flatMap(group => group.childrenTags ?? [])
    else if (column === 'channel') Object.assign(payload, { channelId: fieldId, channelName: fieldValue })
    else if (column === 'knowWay')
      Object.assign(payload, { knowWay: field.otherId, knowWayDetail: fieldValue })
    else if (fieldValue && dynamicColumns.includes(column))
      payload.dynamicFields.push({ fieldId, fieldName, fieldValue })
  }
  return payload
}
