import { areaOf } from '@/utils/phoneWay'
import type { PhoneEntry } from './fields'

export const areaCodes = ['86', '00852', '00853', '00886'].map(id => ({
  id,
  value: `${areaOf(id)?.label} ${id}`,
}))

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
