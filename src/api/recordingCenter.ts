/**
 * Records of the recording centre keep a strict contract: one that breaks it is refused as a whole, by an error that
 * names the field. Callers log it and say what they could not show.
 */
import { POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { isRecord } from '@/utils/looseFields'
import type { Speaker, TranscriptText } from './audioApi'

export const RECORDING_CENTER_SOURCE = 'recording-center'

/** Waiting, processing, done and failed; -1 is a recording that still runs. */
export const recordingCenterStatuses = [-1, 0, 1, 2, 5] as const
/**
 * Derived from the list, so a state added there is allowed here too.
 */
export type RecordingCenterStatus = (typeof recordingCenterStatuses)[number]
/**
 * There is no name for -1: a recording that still runs is known only by its number.
 */
const recordingCenterStatusCodes: Record<string, RecordingCenterStatus> = {
  WAIT_SUBMIT: 0,
  PROCESSING: 1,
  SUCCESS: 2,
  FAILED: 5,
}
type Fields = Record<string, any>

/**
 * The pattern is tested before the conversion because `Number` is too generous: it reads "" as 0
 * and "1e3" as 1000. Digits too long for a number turn into Infinity, which `Number.isInteger`
 * then refuses.
 */
export function parseFiniteInteger(value: unknown, label: string): number {
  const isWhole = typeof value === 'string' && /^-?\d+$/.test(value)
  const number = isWhole ? Number(value) : value
  if (typeof number === 'number' && Number.isInteger(number)) return number
  throw new TypeError(`${label}必须是有限整数`)
}

/**
 * A text is kept exactly as it came, without trimming. Numbers must be safe integers, since a
 * larger one may already have been rounded to another record's id; 0 becomes "0".
 */
export function parseIdentifier(value: unknown, label: string): string {
  if (typeof value === 'string' && value) return value
  if (Number.isSafeInteger(value)) return String(value)
  throw new TypeError(`${label}必须是有效标识`)
}

export function requireRecord(value: unknown, label: string): Fields {
  if (isRecord(value)) return value
  throw new TypeError(`${label}必须是对象`)
}

export function requireList(value: unknown, label: string): unknown[] {
  if (Array.isArray(value)) return value
  throw new TypeError(`${label}必须是列表`)
}

/**
 * Null means that there is no user and is passed on. Otherwise `id` is the only field checked; the
 * others are copied unchecked, and fields not listed here are dropped.
 */
export function normalizeRecordingUser(value: unknown) {
  if (value === null) return null
  const { onJob, phone, name, id, avatar } = requireRecord(value, 'userInfo')
  return { onJob, phone, name, id: parseIdentifier(id, 'userInfo.id'), avatar }
}

/**
 * One bad entry refuses the whole list, and the index in its label tells which: [{}, null] fails
 * at "talkRatios[1]". An empty record passes, with its fields undefined.
 */
export const normalizeTalkRatios = (value: unknown, label: string): Speaker[] =>
  requireList(value, label).map((entry, index) => {
    const { ratio, role, roleKey, userName, userAvatar } = requireRecord(entry, `${label}[${index}]`)
    return { ratio, role, roleKey, userName, userAvatar }
  })

/**
 * Unlike the user and the device, this has no way out for null. A length of "12" comes back as the
 * number 12, while both times stay unchecked.
 */
export function normalizeDurationInfo(value: unknown) {
  const { duration, startTime, endTime } = requireRecord(value, 'durationInfo')
  return { duration: parseFiniteInteger(duration, 'durationInfo.duration'), startTime, endTime }
}

export function normalizeDeviceInfo(value: unknown) {
  if (value === null) return null
  const { channel, sn, deviceName } = requireRecord(value, 'deviceInfo')
  return { channel, sn, deviceName }
}

/** Whose voice a role is, by role key. */
export function normalizeRoleVoiceMap(value: unknown) {
  if (value === null) return null
  const entries = Object.entries(requireRecord(value, 'roleVoiceMap')).map(([key, entry]) => {
    const { userId, userName } = requireRecord(entry, `roleVoiceMap.${key}`)
    return [key, { userId, userName }]
  })
  return Object.fromEntries(entries) as Record<string, { userId?: string; userName?: string }>
}

/**
 * `index` serves only the error label. Both times must be whole numbers, and "12" becomes 12; the
 * text and the role pass unchecked.
 */
export function normalizeTranscriptText(value: unknown, index: number): TranscriptText {
  const label = `texts[${index}]`
  const { role, roleKey, beginTime, endTime, text, commentaryNum } = requireRecord(value, label)
  return {
    role,
    roleKey,
    beginTime: parseFiniteInteger(beginTime, `${label}.beginTime`),
    endTime: parseFiniteInteger(endTime, `${label}.endTime`),
    text,
    commentaryNum,
  }
}

/** A state by its number or its name. */
export function normalizeRecordingCenterStatus(value: unknown): RecordingCenterStatus {
  // `Object.hasOwn` keeps inherited names such as "toString" from being looked up as states. What
  // is no known name is compared strictly with the numbers, so the text "2" is refused although 2
  // is valid.
  const status =
    typeof value === 'string' && Object.hasOwn(recordingCenterStatusCodes, value)
      ? recordingCenterStatusCodes[value]
      : recordingCenterStatuses.find(known => known === value)
  // Compared with undefined because 0 is a valid state and would fail a test for truthiness.
  if (status === undefined) throw new TypeError('status必须是有效状态')
  return status
}

export const isRecordingCenterSource = (sourceType: unknown) => sourceType === RECORDING_CENTER_SOURCE

/**
 * Decides two things in the route, `bizType` 7 and the data source "staff", so both must use this
 * one value.
 */
const staffTalk = 'panke-sale'
export const summaryTemplateBizType = (scene: string) => (scene === staffTalk ? 7 : 8)

/** The template centre, for a recording of that scene. */
export function buildSummaryTemplateRoute(audioId: unknown, businessScene?: string): string {
  // Checked first, so that a bad id throws before a route exists.
  const id = parseIdentifier(audioId, 'audioId')
  // A missing scene counts as a meeting for `bizType` and `sceneCode`, yet adds no `dataSource`.
  // For id 7, "panke-sale" gives bizType=7 and dataSource=staff, "interview" gives bizType=8 and
  // dataSource=interview.
  const scene = businessScene ? businessScene.trim() : 'meeting'
  return [
    `/pages/template/index?bizId=${encodeURIComponent(id)}`,
    `&bizType=${summaryTemplateBizType(scene)}&type=2&source=voice`,
    scene === 'meeting' ? '&sceneCode=meeting-summary' : '',
    businessScene ? `&dataSource=${encodeURIComponent(scene === staffTalk ? 'staff' : scene)}` : '',
  ].join('')
}

export interface RecordingCenterRecord {
  audioId: string
  audioShowName?: string
  businessScene?: string
  transcriptionStatus?: string
  consultantName?: string
  startTime?: string
  endTime?: string
  /** ms, as a text of digits. */
  duration?: string
}
export interface RecordingCenterPage {
  records: RecordingCenterRecord[]
  total: number
  page: number
  size: number
}

export interface RecordingCenterFilterState {
  transcriptionStatus?: string
}
export interface RecordingCenterQuery extends RecordingCenterFilterState {
  folderId?: string
  folderType?: string
  consultantUserId?: string
  startTime?: string
  endTime?: string
  businessScene?: string
  source?: string
  keyword?: string
}

/**
 * Hands the answer on unchecked; the strict test is `parseRecordingCenterPage`, which the caller
 * applies to the data. `options` is spread last and wins over the fields set here.
 */
export const getRecordingCenterPage = (
  params: RecordingCenterQuery & { page: number; size: number },
  options?: HttpRequestOptions,
) => POST<RecordingCenterPage>({ url: `${servicePrefixes.VORANE_AUDIO}/app/audios/page`, params, ...options })

export function parseRecordingCenterPage(value: unknown): RecordingCenterPage {
  // A null or absent answer becomes an empty record, so it ends in the contract error below and
  // not in a failed destructuring.
  const { records, total, page, size } = (value ?? {}) as Fields
  // Comes before the comparison for a reason: "20" >= 1 would be true, but a text is no integer.
  const isAtLeast = (number: number, least: number) => Number.isInteger(number) && number >= least
  // An empty page with a total of 0 is valid, while pages and sizes start at 1. The rows
  // themselves are not inspected.
  if (Array.isArray(records) && isAtLeast(total, 0) && isAtLeast(page, 1) && isAtLeast(size, 1))
    return { records, total, page, size }
  throw new TypeError('录音中心分页响应不符合接口契约')
}
