/** What a customer card shows, worked out from the record. */
import type { CardFieldConfig, CustomerRecord, CustomerTodo, FollowOption } from '@/api/customerApi'
import { getTimeStatus, receptionStatusText } from '@/utils/customerText'
import { formatRecentTime, toTimestampMs } from '@/utils/date'
import { formatCallDuration } from '@/utils/duration'
import { followMethodNames } from '@/utils/followMethods'
import { noAudioReasonLabels } from '@/utils/virtualVisit'
import { resolveVisitStatus } from '@/utils/visitLabels'

export interface CardRow {
  key: string
  label: string
  value: string
  /**
   * At most one applies; '' is an ordinary row.
   */
  kind: '' | 'predict' | 'describe' | 'visit' | 'event'
}

/** Drawn at the head of the card or below its rows. */
const elsewhere = ['name', 'phone', 'cus_name', 'intent_level', 'deal_status', 'todo']

/** Fields that are no profile field: hosts may name them by their code alone. */
const builtInNames: Record<string, string> = {
  visit_status: '到访状态',
  event: '最近动态',
  last_visit_duration: '最近接待时长',
  last_service_score: '最近服务分',
  service_score: '服务分',
  ai_intent_level: 'AI意向等级',
}

export type CardConfig = readonly (CardFieldConfig | string)[]

/**
 * Brings both forms of an entry to one. A bare code counts as switched on, and one without a
 * built-in name serves as its own label.
 */
const fieldOf = (entry: CardFieldConfig | string): CardFieldConfig =>
  typeof entry === 'string' ? { cardName: builtInNames[entry] ?? entry, cardValue: entry, show: true } : entry

/** A field that the configuration does not hold is not switched off. */
export function isFieldOn(config: CardConfig, code: string): boolean {
  const entry = config.map(fieldOf).find(field => field.cardValue === code)
  return !entry || Boolean(entry.show)
}

function visitText(info: CustomerRecord): string {
  const ordinal = resolveVisitStatus(info.visitStatus)
  const status = getTimeStatus(info)
  // A known duration wins; the words for a missing recording are used just when there is no such
  // text.
  const text = receptionStatusText(0, info) || (status === 'abnormalAudio' ? '无录音' : '')
  // While a recording runs, the reception part is left out. A finished visit gets the prefix, so a
  // second visit of 46 minutes reads 复访 · 接待 46分钟.
  const reception = status === 'done' && text ? `接待 ${text}` : status === 'audioing' ? '' : text
  return [ordinal, reception].filter(Boolean).join(' · ')
}

function valueOf(info: CustomerRecord, { cardName, cardValue }: CardFieldConfig): string {
  if (cardValue === 'visit_status') {
    const text = visitText(info)
    // Without a text the lookup goes on to a tag named like the field.
    if (text) return text
  }
  if (cardValue === 'ai_intent_level' && info.aiIntentLevel) return `${info.aiIntentLevel}级`
  // Tags are matched by the label, not by the code, so renaming a field in the configuration
  // changes which tag it shows. The first tag of that name decides, even if its value is empty.
  return info.tags?.find(tag => tag.tagName === cardName)?.tagValue || ''
}

export interface RowOptions {
  cardDescribe?: string
  /** false leaves the built-in fields alone. */
  showTags?: boolean
  /**
   * false drops the rows whose code ends in service_score, the latest score included.
   */
  showServiceScore?: boolean
}

/** The prediction, then the chosen fields in their order. */
export function cardRows(info: CustomerRecord, config: CardConfig, options: RowOptions = {}): CardRow[] {
  const { cardDescribe, showTags = true, showServiceScore = true } = options
  // Bare codes are turned into fields first, as the filter needs show and cardValue. For kind, the
  // label is compared before the codes, so a visit field labelled like cardDescribe becomes a
  // description.
  const rows = config
    .map(fieldOf)
    .filter(
      ({ show, cardValue }) =>
        show &&
        !elsewhere.includes(cardValue) &&
        (showTags || Object.hasOwn(builtInNames, cardValue)) &&
        (showServiceScore || !cardValue.endsWith('service_score')),
    )
    .map((field): CardRow => ({
      key: field.cardValue,
      label: field.cardName,
      value: valueOf(info, field) || '-',
      kind:
        field.cardName === cardDescribe
          ? 'describe'
          : field.cardValue === 'visit_status'
            ? 'visit'
            : field.cardValue === 'event'
              ? 'event'
              : '',
    }))
    // A customer without any event gets no line that says so.
    .filter(({ kind, value }) => kind !== 'event' || value !== '-' || info.followOptions?.length)
  // Added after the filters, so the configuration cannot switch it off; showTags: false can.
  if (info.predict && showTags)
    rows.unshift({
      key: 'predict',
      label: '客户预测',
      value: info.predict.categoryName || '-',
      kind: 'predict',
    })
  return rows
}

/** The one mark beside the name: invalid, reminders, followed, shared. */
export function fixedMark(info: CustomerRecord, hasLookNotice = true): string {
  // The order is the precedence: an invalid customer with reminders shows the invalid mark. A
  // record without valid is not treated as invalid.
  if (info.valid === 0) return 'i-hlv-wuxiao'
  if (info.todos?.length && hasLookNotice) return 'i-hlv-uni-notify'
  if (info.focus) return 'i-hlv-heart-3'
  return info.isShare ? 'i-hlv-share-mini' : ''
}

/**
 * Reminders of these kinds keep their title whole, even with a time in it, and show when they were
 * created.
 */
const wholeTitles = ['departure_follow_content_new', 'customer_intent_pending_confirm']
/**
 * Seconds are required: a title ending in 18:00 does not match and stays whole.
 */
const dottedTime = /(\d{4})\.(\d{2})\.(\d{2})\s+(\d{2}:\d{2}:\d{2})/

/** A reminder's text, and when it is about. */
export function splitTodoTitle({ linkCode, title = '', createTime }: CustomerTodo) {
  if (wholeTitles.includes(linkCode)) return { text: title, time: formatRecentTime(createTime) }
  // A failed match gives null; the empty array then leaves found undefined.
  const [found, year, month, day, clock] = dottedTime.exec(title) ?? []
  if (!found) return { text: title, time: '' }
  // The date is put together again with slashes: 2026.03.05 18:00:00 becomes 2026/03/05 18:00:00.
  return {
    text: title.replace(found, '').trim(),
    time: formatRecentTime(`${year}/${month}/${day} ${clock}`),
  }
}

const highlight = '#E08700'
const muted = '#C5CCD5'

export function normalizeFollowOption(option?: FollowOption | null) {
  // NaN stands in for a missing method, because Number(null) would be 0 and pick the method at 0.
  // An unknown number finds no entry either, and both return null below.
  const method = followMethodNames[Number(option?.method ?? NaN)]
  if (!option || !method) return null
  const { callConnected, duration, count, followTime, followId } = option
  // In milliseconds; zero, negative and missing durations all count as no length.
  const hasLength = Number.isFinite(duration) && duration! > 0
  // Methods that are no call show a count, with 0 for one that is missing, negative or not a
  // number. Calls show their length, and the muted colour marks those without a connection or a
  // recording.
  const [commentText, commentColor] = !method.isCall
    ? [`${Number.isFinite(count) && count! >= 0 ? count : 0}条`, highlight]
    : callConnected === 1
      ? hasLength
        ? [formatCallDuration(duration), highlight]
        : ['录音丢失', muted]
      : ['未接通', muted]
  return {
    key: followId || `${option.method ?? 'm'}-${followTime ?? ''}`,
    icon: method.icon,
    iconColor: method.iconColor,
    timeText: followTime ? formatRecentTime(toTimestampMs(followTime)) : '—',
    commentIcon: method.isCall ? 'i-hlv-audio' : 'i-hlv-comment',
    commentColor,
    commentText,
  }
}
export type FollowEntry = NonNullable<ReturnType<typeof normalizeFollowOption>>

/**
 * The newer record's reason comes first, and an empty one falls back to the older record.
 */
const reasonOf = ({ aivoicePropertyV2, aivoiceProperty }: CustomerRecord) =>
  aivoicePropertyV2?.noAudioReasonEnums || aivoiceProperty?.abnormalAudioReason || ''

/** Why a recording is missing or incomplete: the kind of prompt that explains it. */
export function recordingFault(info: CustomerRecord): PromptKind | '' {
  const state = info.aivoicePropertyV2?.virtuallyAudioStatus
  // These two states decide at once and need no reason, unlike a missing recording.
  if (state === 'DELAYED_OPEN') return 'delayedopen'
  if (state === 'INCOMPLETE_AUDIO') return 'incomplete'
  const status = getTimeStatus(info)
  const isMissing = state === 'NO_AUDIO' || status === 'abnormalAudio' || status === 'nodata'
  // Without a reason there would be nothing to explain, so a missing recording alone gives ''.
  return isMissing && reasonOf(info) ? 'noaudio' : ''
}

export type PromptKind = 'noaudio' | 'delayedopen' | 'incomplete'
export interface Prompt {
  title: string
  subTitle: string
  leftButtonText: string
}

export function promptOf(info: CustomerRecord, kind: PromptKind): Prompt {
  // An unknown or empty reason leaves the subtitle empty, except for delayedopen, whose text is
  // fixed.
  const label = noAudioReasonLabels[reasonOf(info)]?.label ?? ''
  const texts = {
    noaudio: ['无录音原因', label],
    delayedopen: ['录音开启延误', '接待时销售开启录音延误'],
    incomplete: ['录音不完整原因', label],
  }
  const [title, subTitle] = texts[kind]
  return { title, subTitle, leftButtonText: '确定' }
}
