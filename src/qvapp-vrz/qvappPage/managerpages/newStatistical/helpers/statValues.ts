/*
 * Strips what `isEmpty` calls empty from records, single values and lists; 0 stays.
 */
import { isEmpty, type LooseRecord } from '@/utils/looseFields'

export const withoutEmpty = (record: LooseRecord): LooseRecord =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => !isEmpty(value)))

export const toValueList = (value: unknown): any[] => [value].flat().filter(one => !isEmpty(one))
