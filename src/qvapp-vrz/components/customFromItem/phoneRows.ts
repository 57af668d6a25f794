import type { PhoneEntry } from './fields'

export const areaCodes = [
  { id: '86', value: '中国大陆 86', label: '+86', length: 11 },
  { id: '00852', value: '中国香港 00852', label: '+852', length: 8 },
  { id: '00853', value: '中国澳门 00853', label: '+853', length: 8 },
  { id: '00886', value: '中国台湾 00886', label: '+886', length: 9 },
]

export const areaOf = (row: PhoneEntry) => areaCodes.find(area => area.id === row.areaCode)

export const isMaskedPhone = (phone: unknown) => /\d+\*+\d+/.test(String(phone ?? ''))

export const emptyPhoneRow = (): PhoneEntry => ({ areaCode: '86', phone: '', isDelete: true })

/** The rows of a stored text; an empty text gives one empty row. */
export const splitPhones = (stored: unknown, editable: boolean): PhoneEntry[] =>
  String(stored ?? '')
    .split(',')
    .map(phone => {
      const areaCode = /^008(?:52|53|86)/.exec(phone)?.[0]
      if (!areaCode) return { areaCode: '86', phone, isDelete: editable }
      return { areaCode, phone: editable ? phone.slice(areaCode.length) : phone, isDelete: editable }
    })

/** A row as it is stored: with its area code in front, unless it is a mainland number. */
export const fullPhone = ({ areaCode, phone, isDelete }: PhoneEntry) =>
  phone && isDelete && areaCode !== '86' ? areaCode + phone : phone

export const phoneWithoutCode = (row: PhoneEntry) =>
  row.areaCode === '86' ? row.phone : fullPhone(row).slice(row.areaCode.length)

export const joinPhones = (rows: readonly PhoneEntry[]) => rows.map(fullPhone).filter(Boolean).join(',')
