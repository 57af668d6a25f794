/** The trade of the signed-in tenant, or of the project where the tenant names none. */
import { provideEditionTest } from '@/config/baseUrl'
import { getEstateInfoSync, getLoginInfoSync } from './store'

/**
 * The value is what the session's identifier is matched with, so the order of rows is free but the
 * numbers are not.
 */
export const industryOptions = [
  { label: '房地产', value: 0, key: 'real_estate' },
  { label: '医美', value: 1, key: 'medical_beauty' },
  { label: '家装', value: 2, key: 'decoration' },
  { label: '养老', value: 3, key: 'elderly_care' },
  { label: '美业', value: 4, key: 'beauty' },
  { label: '地产中介', value: 5, key: 'agency' },
  { label: '物业', value: 6, key: 'property' },
  { label: '车位', value: 7, key: 'parking' },
  { label: '公寓', value: 8, key: 'apartment' },
  { label: '家居', value: 9, key: 'home' },
] as const

/**
 * Accepts both spellings of the field. With ?? a 0 is kept, as it is a valid trade.
 */
const identifierOf = (record: Record<string, any> = {}) =>
  record.industryIdentifier ?? record.industry_identifier

export function getIndustryIdentifier(): number | undefined {
  const identifier = identifierOf(getLoginInfoSync().tenant) ?? identifierOf(getEstateInfoSync())
  // The empty text is caught before the conversion, since Number('') is 0 and would name the first
  // trade.
  return identifier === undefined || identifier === '' ? undefined : Number(identifier)
}

export function getIndustryRecord(identifier = getIndustryIdentifier()) {
  // Converts first, so '2' finds decoration just as 2 does. An unlisted number yields undefined.
  const option = industryOptions.find(({ value }) => value === Number(identifier))
  return option && identifier !== undefined ? { key: option.key, label: option.label } : undefined
}

/** The sibling badge line is a matter of the tenant alone. */
provideEditionTest(() => Number(identifierOf(getLoginInfoSync().tenant)) === 1)
