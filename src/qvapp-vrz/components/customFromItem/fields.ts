/** The records of the server-described form. Field components edit them in place; pages read them on save. */
export const fieldFormat = {
  single: 1,
  multi: 2,
  number: 3,
  date: 4,
  radio: 5,
  checkbox: 6,
  tag: 20,
  cascade: 21,
  knowWay: 22,
  phone: 30,
  gender: 31,
  followType: 32,
  followContent: 33,
  nextFollow: 34,
  idNumber: 35,
} as const

export interface FieldOption {
  fieldValue: string
  fieldKey?: string | number
  fieldId?: string | number
}

export interface CascadeGroup {
  name?: string
  children?: { fieldId: string | number; fieldName?: string; fieldValue: string }[] | null
}

export interface PhoneEntry {
  areaCode: string
  /** Without the area code in an editable row, the whole stored text in a fixed one. */
  phone: string
  /** The row can be edited and removed. */
  isDelete: boolean
}

export interface CustomField {
  fieldId?: string | number
  fieldName?: string
  fieldFormat?: number | string
  /** Text; a list of texts for multiple choice; a list of tag groups for tags. */
  fieldValue?: any
  /** The options, shaped by kind: `FieldOption`s, `CascadeGroup`s, the know-way tree or the tag tree. */
  fieldValues?: any[] | null
  colName?: string | null
  required?: boolean | number
  enableEdit?: boolean | number
  /** Dates include a time of day. */
  timeType?: boolean | number
  /** Know-way: the chosen node's id. */
  otherId?: string | number
  cardNo?: string
  cardRepeatText?: string
  cardRepeatInfo?: object | null
  selectCodeArr?: PhoneEntry[]
  /** The area code set last, in the agents' forms. */
  selectCode?: string
  followImgs?: string[]
  /** Present only while pictures of this field are being uploaded. */
  uploading?: true
  placeholder?: string
  maxLength?: number
  blockLayout?: boolean
  [key: string]: any
}

export interface CustomFieldGroup {
  id?: string | number
  name?: string
  smallTitle?: boolean
  data?: CustomField[] | null
}

type Groups = readonly (CustomFieldGroup | null)[] | null | undefined

/** The fields of all groups, in display order. */
export const fieldsOf = (groups: Groups): CustomField[] =>
  (groups ?? []).flatMap(group => group?.data ?? []).filter(Boolean)

/** What the phone field hands to `callBack` when the user switches to an existing customer. */
export interface CustomerSwitch {
  oppId?: string
  cusId?: string
  title: '完善资料'
}

export const residentIdType = '身份证'

export const normaliseCardNo = (type: unknown, cardNo: unknown) =>
  type === residentIdType
    ? String(cardNo ?? '')
        .replace(/\s/g, '')
        .toUpperCase()
    : String(cardNo ?? '')
