import { isRecord, type LooseRecord } from '@/utils/looseFields'

/** 0 and false are values. */
export const isEmpty = (value: unknown): value is null | undefined | '' => value == null || value === ''

export const withoutEmpty = (record: LooseRecord): LooseRecord =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => !isEmpty(value)))

export const toValueList = (value: unknown): any[] => [value].flat().filter(one => !isEmpty(one))

export const textOf = (value: unknown) => String(value ?? '')

/** The records of a response's list, which may be null or hold nulls. */
export const recordsOf = (value: unknown): LooseRecord[] =>
  Array.isArray(value) ? value.filter(isRecord) : []

export const numberOrZero = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0)
