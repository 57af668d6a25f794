import { plainNumber, unspaced } from './phone'

/** Phone numbers of customers: calling areas, and the ways in which a project lets a number be entered. */
export interface PhoneArea {
  /** Its place in the table, which pickers answer. */
  value: number
  label: string
  showCode: string
  internationalAreaCode: string
  phoneLength: number
  /** A whole mobile number. */
  regex: RegExp
  /** The same with landlines. What begins with the area's own code isn't whole yet. */
  anyPhone?: RegExp
}

export const phoneAreaOptions: readonly PhoneArea[] = [
  {
    value: 0,
    label: '中国大陆',
    showCode: '+86',
    internationalAreaCode: '0086',
    phoneLength: 11,
    regex: /^1\d{10}$/,
  },
  {
    value: 1,
    label: '中国台湾',
    showCode: '+886',
    internationalAreaCode: '00886',
    phoneLength: 9,
    regex: /^9\d{8}$/,
    anyPhone: /^(?!886)[2-9]\d{8}$/,
  },
  {
    value: 2,
    label: '中国澳门',
    showCode: '+853',
    internationalAreaCode: '00853',
    phoneLength: 8,
    regex: /^6\d{7}$/,
    anyPhone: /^(?!853)[2-9]\d{7}$/,
  },
  {
    value: 3,
    label: '中国香港',
    showCode: '+852',
    internationalAreaCode: '00852',
    phoneLength: 8,
    regex: /^(?!852)[4-9]\d{7}$/,
    anyPhone: /^(?!852)[2-9]\d{7}$/,
  },
]
/** "中国大陆 +86" and its kin, to choose from. */
export const phoneAreaChoices = phoneAreaOptions.map(({ label, showCode, internationalAreaCode }) => ({
  label: `${label} ${showCode}`,
  value: internationalAreaCode,
}))
const mainland = phoneAreaOptions[0]

/** A way to enter a number; the masked ways keep digits at both ends and write stars between them. */
export interface PhoneWay {
  label: string
  value: number
  phonePrefix?: number
  phoneSuffix?: number
}

const fullWay = { label: '全号', value: 0 }
const mainlandMasks = [
  { label: '前三后四', value: 1, phonePrefix: 3, phoneSuffix: 4 },
  { label: '前三后五', value: 2, phonePrefix: 3, phoneSuffix: 5 },
]
const outerMasks = [
  { label: '后四位', value: 1, phonePrefix: 0, phoneSuffix: 4 },
  { label: '后五位', value: 2, phonePrefix: 0, phoneSuffix: 5 },
]
export const virtualManualWay = { label: '虚拟号手动', value: 10 }
export const virtualAutoWay = { label: '虚拟号自动', value: 20 }
export const phoneWayOptions: readonly PhoneWay[] = [
  fullWay,
  ...mainlandMasks,
  ...outerMasks,
  virtualManualWay,
  virtualAutoWay,
]

/** What the project allows: 10 whole, 20 masked, 30 virtual numbers; of these 10 typed, 20 issued by the server. */
export interface PhoneRules {
  phoneMaskRuleList?: readonly (number | string)[] | null
  virtualPhoneModeList?: readonly (number | string)[] | null
}

/** "852", "+852" and "00852" are one area. */
export function normalizeAreaCode(code: unknown): string {
  const text = String(code ?? '').trim()
  return !text || text.startsWith('00') ? text : `00${text.replace(/^\+/, '')}`
}

export const areaOf = (code: unknown): PhoneArea | undefined => {
  const wanted = normalizeAreaCode(code)
  return phoneAreaOptions.find(area => area.internationalAreaCode === wanted)
}

/** Are these digits, without area code, a whole number of that area? */
export function checkPhoneByAreaCode(phone: unknown, areaCode: unknown): boolean {
  const area = areaOf(areaCode)
  return (area?.anyPhone ?? area?.regex)?.test(String(phone ?? '')) ?? false
}

/** "86139555" is a whole number in Hong Kong, and the start of "86 139 5550 1236". */
export const mayBeginWithCode = (phone: string) => /^(86|85[23]|886)/.test(phone)

/**
 * What a number field of this area holds after typing or pasting. A code in front decides the area, and goes like the 0
 * that Taiwanese numbers are written with. A text that is no whole number is never cut to one.
 */
export function readPhone(typed: unknown, areaCode: string, before = '') {
  const isWhole = (text: string, code: string) => checkPhoneByAreaCode(text.replaceAll('*', '0'), code)
  const text = unspaced(typed).replace(/[()]/g, '')
  // A whole number takes no further digits.
  if (text.startsWith(before) && isWhole(before, areaCode) && !mayBeginWithCode(before))
    return { areaCode, phone: before }
  const [, mark, code, coded = ''] = /^(\+|00)?(86|852|853|886)([\d*]+)$/.exec(text) ?? []
  const hasCode = code && (mark || isWhole(coded.replace(/^0/, ''), code))
  const area = hasCode ? (code === '86' ? code : `00${code}`) : areaCode
  const number = hasCode ? coded : text
  const bare = number.replace(/^0/, '')
  return { areaCode: area, phone: isWhole(bare, area) ? bare : number }
}

export function buildPickerWayOptions(areaCode: unknown = '0086', rules: PhoneRules = {}): PhoneWay[] {
  const masks = (areaOf(areaCode) ?? mainland) === mainland ? mainlandMasks : outerMasks
  const kinds = (rules.phoneMaskRuleList ?? []).map(Number)
  const modes = (rules.virtualPhoneModeList ?? []).map(Number)
  const isOffered = (mode: number) => kinds.includes(30) && (!modes.length || modes.includes(mode))
  const ways = [
    ...(kinds.includes(10) ? [fullWay] : []),
    ...(kinds.includes(20) ? masks : []),
    ...(isOffered(10) ? [virtualManualWay] : []),
    ...(isOffered(20) ? [virtualAutoWay] : []),
  ]
  return ways.length ? ways : [fullWay, ...masks]
}

/** A number while it is entered. */
export interface PhoneState {
  /** The number as it is stored: digits, a masked text or a virtual number. */
  value: string
  area: PhoneArea
  /** Differs from `area` only while the way is 虚拟号手动, which exists for the mainland only. */
  chosenArea: PhoneArea
  /** Offered for the chosen area. */
  ways: readonly PhoneWay[]
  /** None when a stored number fits no way that the project offers. */
  way?: PhoneWay
  /** The way came with a number on file, or with the page; the user hasn't chosen it. */
  isWayPreset?: boolean
  rules?: PhoneRules
}

export const isVirtualWay = (way?: PhoneWay) => Boolean(way?.label.includes('虚拟'))
/** Entered whole, without stars. */
export const isFullWay = (way?: PhoneWay) => way?.value === 0 || isVirtualWay(way)

/** Changes the area or the project's rules; the way stays where the area has it too. An unknown area changes nothing. */
export function applyAreaConfig(
  state: PhoneState,
  areaCode: unknown = '0086',
  rules = state.rules,
): PhoneState {
  const area = areaOf(areaCode)
  if (!area) return state
  const ways = buildPickerWayOptions(areaCode, rules)
  const way =
    ways.find(({ value }) => value === state.way?.value) ??
    ways.find(({ label }) => label === state.way?.label) ??
    ways[0]
  return { ...state, area, chosenArea: area, ways, way, rules }
}

/** Chooses a way. What was entered goes, as it does not fit the new one. */
export function applyPickerWayConfig(
  state: PhoneState,
  way: PhoneWay | undefined,
  { clear = true } = {},
): PhoneState {
  const chosen = { ...state, area: state.chosenArea, way, value: clear ? '' : state.value }
  return way?.value === virtualManualWay.value
    ? { ...chosen, area: mainland, value: normalizeVirtualPhone(chosen.value) }
    : chosen
}

export const startPhone = (rules: PhoneRules = {}): PhoneState =>
  applyAreaConfig({ value: '', area: mainland, chosenArea: mainland, ways: [] }, '0086', rules)

/** Issued by the server. */
const issuedPhone = /^20\d{15}$/
const typedVirtualPhone = /^V[!-~]+$/i
const normalizeVirtualPhone = (text: string) => text.replace(/[^!-~]/g, '').slice(0, 32)

/** Nobody can be called under such a number. */
export const isVirtualPhone = (phone: unknown) => {
  const text = String(phone ?? '').trim()
  return /[a-z]/i.test(text) || issuedPhone.test(text)
}

export interface ResolvedPhone {
  internationalAreaCode: string
  wayLabel: string
}
const found = (internationalAreaCode = '', wayLabel = ''): ResolvedPhone => ({
  internationalAreaCode,
  wayLabel,
})

/** By the shape alone: stars and 4 digits may be of any outer area, so a stored area code goes before this one. */
function resolveMaskedWay(phone: unknown): ResolvedPhone {
  const [, start = '', end = ''] = /^(\d*)\*+(\d*)$/.exec(String(phone ?? '').trim()) ?? []
  for (const [area, masks] of [
    ['0086', mainlandMasks],
    ['00886', outerMasks],
  ] as const) {
    const way = masks.find(mask => mask.phonePrefix === start.length && mask.phoneSuffix === end.length)
    if (way) return found(area, way.label)
  }
  return found()
}

/** Recognises area and way of a number. `stored`: what fits nothing else is a virtual number, too. */
export function resolvePhoneWay(phone: unknown, { stored = false } = {}): ResolvedPhone {
  const text = String(phone ?? '').trim()
  if (!text) return found()
  if (issuedPhone.test(text)) return found('0086', virtualAutoWay.label)
  if (typedVirtualPhone.test(text)) return found('0086', virtualManualWay.label)
  if (/^[\d*]*\*[\d*]*$/.test(text)) return resolveMaskedWay(text)
  if (phoneAreaOptions.some(area => checkPhoneByAreaCode(text, area.internationalAreaCode))) {
    // "81234567" may also be a mobile in Singapore, or a landline in any area.
    const area = phoneAreaOptions.find(({ regex }) => regex.test(text) && !/^[478]/.test(text))
    return found(area?.internationalAreaCode, fullWay.label)
  }
  return stored ? found('0086', virtualManualWay.label) : found()
}

const hiddenCount = ({ area, way }: PhoneState) =>
  Math.max(0, area.phoneLength - (way?.phonePrefix ?? 0) - (way?.phoneSuffix ?? 0))

/** The stars of a masked way are put in by themselves. */
function maskedPhone(state: PhoneState, digits: string, isWhole: boolean): string {
  const { phonePrefix = 0, phoneSuffix = 0 } = state.way ?? {}
  // More digits than the way keeps are the start of the whole number.
  if (digits.length <= phonePrefix || (digits.length > phonePrefix + phoneSuffix && !isWhole)) return digits
  const end = isWhole ? digits.slice(-phoneSuffix) : digits.slice(phonePrefix)
  return digits.slice(0, phonePrefix) + '*'.repeat(hiddenCount(state)) + end
}

/** What a number field holds after typing: only characters that fit. */
export function typePhone(state: PhoneState, typed: string): PhoneState {
  const isManual = state.way?.value === virtualManualWay.value
  const text = isManual ? typed : typed.normalize('NFKC').replace(/[^\d+]/g, '')
  const { areaCode, phone } = readPhone(text, state.area.internationalAreaCode, state.value)
  const isWhole = checkPhoneByAreaCode(phone, areaCode)
  const allowsWhole = state.isWayPreset && state.ways.includes(fullWay)
  const takesWhole = isWhole && allowsWhole
  if (isManual && !takesWhole) {
    const value = normalizeVirtualPhone(typed)
    // Without a V, a number typed over the one on file may be a real one.
    return { ...state, value: !value || /^[a-z]/i.test(value) || allowsWhole ? value : `V${value}` }
  }
  const read = areaOf(areaCode) === state.area ? state : applyAreaConfig(state, areaCode)
  const next = takesWhole ? { ...read, way: fullWay } : read
  return { ...next, value: !next.way || isFullWay(next.way) ? phone : maskedPhone(next, phone, isWhole) }
}

/** What is wrong with the number; "" when it can be sent. An empty one is for the form to judge. */
export function validatePhoneValue(state: PhoneState): string {
  const { way, area } = state
  const value = state.value.trim()
  if (way?.value === virtualManualWay.value)
    return typedVirtualPhone.test(value) ? '' : '虚拟号须以字母V开头，且不含空格'
  if (isVirtualWay(way)) return ''
  const { phonePrefix = 0, phoneSuffix = 0 } = way ?? {}
  const masked = `^\\d{${phonePrefix}}\\*{${hiddenCount(state)}}\\d{${phoneSuffix}}$`
  const fits = isFullWay(way)
    ? area.regex.test(value)
    : new RegExp(masked).test(value) && !(area === mainland && phonePrefix && value[0] !== '1')
  return fits ? '' : '手机号格式错误'
}

/** "65" of "0065", "+65" and "65", whether people can choose that area or not. */
export const callingCodeOf = (areaCode: unknown) =>
  /^00([1-9]\d{0,2})$/.exec(normalizeAreaCode(areaCode))?.[1]

/** Only the beginning of a mobile number is stored: some forms used to cut it. */
function isCut(digits: string, code: string) {
  const { phoneLength = 0, regex } = areaOf(code) ?? {}
  return digits.length < phoneLength && regex!.test(digits.padEnd(phoneLength, '0'))
}

/**
 * What to dial of a stored number, or of the first of several: outside the mainland with the area's code. Empty when
 * nobody can be called, as with hidden or missing digits and virtual numbers.
 */
export function buildDialPhone(phones: unknown, areaCode?: unknown): string {
  const [, area = areaCode, number] = /^(?:(\d*)_)?(.*)$/.exec(plainNumber(phones).split(',')[0])!
  if (!/\d/.test(number) || /\*|##/.test(number) || isVirtualPhone(number)) return ''
  const [, ownCode, ownDigits = number] = /^(?:\+|00)(85[23]|886)(.*)$/.exec(number) ?? []
  const code = ownCode ?? callingCodeOf(area) ?? '86'
  const digits = code === '86' ? number : ownDigits.replace(/^0(?!0)/, '')
  if (isCut(digits, code)) return ''
  return code === '86' || /^(\+|00)/.test(number) ? number : `+${code}${digits}`
}

export const canDial = (phone: unknown): boolean => Boolean(buildDialPhone(phone))

/** The numbers that can be called, of a stored text that joins several by ",". */
export const dialablePhones = (phones: unknown) =>
  String(phones ?? '')
    .split(',')
    .filter(phone => canDial(phone))

/** "66123456" may be a mobile in Hong Kong or a landline in town: it is only called with its area. */
export const lacksArea = (phone: unknown) => /^[2-9]\d{6,8}$/.test(plainNumber(phone))
