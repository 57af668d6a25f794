/** A customer's number in one of the services: any text fits, but never the number of another service. */
type IdOf<Service extends string> = string & { readonly idOf?: Service }
/** The platform's number: in routes and in the customer centre. */
export type VorId = IdOf<'customer centre'>
export type AiVoiceCustomerId = IdOf<'badge service'>
export type PankeCustomerId = IdOf<'review service'>

/** One reminder of a customer. */
export interface CustomerTodo {
  id: string
  /** The kind of reminder. */
  linkCode: string
  title: string
  createTime?: string
  /** A record, or the same as JSON text. */
  params?: string | Record<string, any>
  /** 0 open, 1 done, 2 ignored. */
  status?: number | string | boolean
}

/** The value of one profile field, by the field's name. */
export interface CustomerTag {
  tagName: string
  tagValue?: string | null
}

/** A field that customer cards can show. */
export interface CardFieldConfig {
  /** The label, and the `tagName` of the value. */
  cardName: string
  cardValue: string
  show?: boolean
  /** The user has moved it. */
  customize?: boolean
  fieldId?: string
}

/** A follow-up as a customer card shows it. */
export interface FollowOption {
  followId?: string
  method?: number | string
  followTime?: string | number
  /** 1: the call was answered. */
  callConnected?: number
  /** Of the call's recording, in ms. */
  duration?: number
  /** Messages of a chat. */
  count?: number
}

/** What became of the recording of the last reception. */
export interface ReceptionFacts {
  /** The reception was held with a badge. */
  interflow?: boolean | number | string | null
  audioDuration?: number | string
  noAudioReasonEnums?: string | null
  virtuallyAudioStatus?: 'IN_SERVICE' | 'IN_SYNC' | 'NO_AUDIO' | (string & {})
  /** Start of the running reception. */
  startVisitTime?: string
  virtuallyVisitId?: string
}

/** A customer as lists and the detail page get one; lists leave out `tagClassList` and `mappingList`. */
export interface CustomerRecord {
  vorId: VorId
  /** In lists the same as `vorId`; the detail record has a number of its own. */
  id?: VorId
  /** The number in lists of other services. */
  customerId?: string
  cusName?: string
  /** May arrive masked. */
  cusPhone?: string
  internationalAreaCode?: string
  /** Other spellings of `internationalAreaCode`. */
  areaCode?: string
  phoneAreaCode?: string
  international_area_code?: string
  gender?: number
  avatar?: { id?: string; url?: string } | null
  consultantId?: string
  consultantName?: string
  intentLevel?: string
  aiIntentLevel?: string
  visitStatus?: number
  dealStatus?: number
  reserveTime?: string
  subscribeTime?: string
  signTime?: string
  serviceScore?: number
  /** Of the last visit. */
  visitTime?: string
  createTime?: string
  lastEventTime?: string
  /** 1: the user follows the customer. */
  focus?: number
  /** 0: marked invalid. */
  valid?: number
  isShare?: boolean | number
  isFocusBtn?: boolean
  isValidBtn?: boolean
  todos?: CustomerTodo[]
  tags?: CustomerTag[]
  /** The customer type that the AI expects. */
  predict?: { categoryId?: string; categoryName?: string } | null
  hasVisit?: boolean | number
  lastVisit?: { specialVisit?: number; specialReason?: string } | null
  aivoicePropertyV2?: ReceptionFacts | null
  aivoiceProperty?: { abnormalAudioReason?: string } | null
  aiVoiceStatus?: 'IN_SERVICE' | 'IN_SYNC' | 'UN_KNOW' | ''
  followOptions?: FollowOption[]
  /** The ids in the other services. */
  mappingList?: { trace: string; bid: string }[]
  tagClassList?: CustomerTagClass[]
  todoList?: CustomerTodo[]
}

/** Profile fields of one class, as the detail page shows them. */
export interface CustomerTagClass {
  name: string
  noShow?: boolean
  tags: CustomerTagField[]
}

export interface CustomerTagField {
  fieldId: string
  code?: string
  tagName: string
  tagValue?: string | null
  /** In place of `tagName` and `tagValue`. */
  title?: string
  value?: string
  /** The value as it is shown and as it is stored. */
  valueShowStr?: string | null
  fieldValue?: string | null
  tagValueList?: { valueName: string }[]
  /** The ids of chosen options, joined by ",". */
  valueId?: string
  otherValue?: string
  /** 1 and 2 choices, 3 text, 4 percent, 5 time, 6 link, 7 number, 8 and 9 trees. */
  bizValueType?: number | string
  supportOther?: number
  required?: number
  /** A help text. */
  remark?: string
  /** 2: filled in by the AI. */
  tags?: number | string | (number | string)[] | null
  hasComment?: boolean
  noShow?: boolean
}

/** A row of the customer's description, ready to be copied. */
export interface CopyField {
  id: string
  /** "name" marks the row of the customer's name. */
  fieldCode: string
  fieldName: string
  fieldValue?: string | null
  /** 1: part of the text that is copied. */
  hasShow: number
  /** A change of `hasShow` is on its way. */
  checkHide?: boolean
}

/** One page of any list of the customer centre and its sisters; pages count from 1. */
export interface PagedList<T = any> {
  content?: T[]
  totalPages: number
  total: number
  page?: number
}
