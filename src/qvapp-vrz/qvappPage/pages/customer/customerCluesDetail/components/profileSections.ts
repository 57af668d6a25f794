/** The titled sections of a customer's personal and enterprise profile. */
import { fieldDisplayText } from '@/qvapp-vrz/util/fieldText'
import { canDial } from '@/utils/phoneWay'
import { formatDetailPhone } from '@/vorenza/qv-base/utils/phone'

/** A form field, or a plain name and value. */
export interface DetailRow {
  /**
   * A plain row uses name and value, a form field uses fieldName and fieldValue. Where both are
   * present, the plain one is preferred.
   */
  name?: string
  fieldName?: string
  value?: unknown
  fieldValue?: unknown
  colName?: string
  isPhone?: boolean
  cardNo?: string
}

export interface DetailSection {
  title: string
  /** Its unfilled rows can be shown. */
  hasToggle?: boolean
  data?: DetailRow[] | null
}

type Profile = { form?: { data?: DetailRow[] | null }[] | null; [field: string]: any }

/**
 * The position picks the part of the profile's form: 0 for 基础信息, 1 for 意向信息. Before the profile
 * has arrived the section exists with no data.
 */
const formSection = (title: string, profile: Profile | undefined, at: number): DetailSection => ({
  title,
  hasToggle: true,
  data: profile?.form?.[at]?.data,
})

/**
 * The order of this list is the order on the page, which differs from the order of the form. The
 * valid channels come from a separate report and can be missing while the rest is there.
 */
export const personalSections = (profile?: Profile, report?: DetailRow[]): DetailSection[] => [
  formSection('意向信息', profile, 1),
  { title: '有效渠道', data: report },
  formSection('基础信息', profile, 0),
  { title: '关键动作', data: profile?.business },
  {
    title: '客户来源',
    hasToggle: true,
    data: profile && [
      { name: '来源', value: profile.channel },
      { name: '认知途径', value: profile.knowWay },
      { name: '来源渠道', value: profile.sourceChannel },
    ],
  },
]

export const enterpriseSections = (profile?: Profile) => [
  formSection('基础信息', profile, 0),
  formSection('意向信息', profile, 1),
]

/**
 * Zero counts as filled; an empty list, an empty string, false, null and undefined do not.
 */
const isFilled = (value: unknown) => (Array.isArray(value) ? value.length > 0 : !!value || value === 0)

/** The rows to draw. A customer's own numbers follow the project's masking; an agent's never do. */
export function shownRows(
  rows: DetailRow[],
  view: { showsEmpty: boolean; masks: boolean; mayCall: boolean },
) {
  // Tag rows are dropped whatever the settings. The others need a filled value or fieldValue
  // unless unfilled rows are asked for.
  return rows
    .filter(
      row => row && row.colName !== 'tag' && (view.showsEmpty || [row.value, row.fieldValue].some(isFilled)),
    )
    .map(row => {
      const name = `${row.name ?? row.fieldName ?? ''}：`
      // Masking and calling are parameters because the customer's and the agent's numbers follow
      // different rules. Even where calls are allowed, canDial has the last word on each number.
      const phone = (stored: string, masks: boolean, mayCall: boolean) => ({
        stored,
        text: formatDetailPhone(stored, masks),
        mayCall: mayCall && canDial(stored),
      })
      // One field can hold several numbers separated by commas, and each gets its own text and
      // call permission. An unfilled phone field falls through and is drawn as an ordinary row.
      if (row.colName === 'phone' && row.fieldValue) {
        const numbers = String(row.fieldValue).split(',').filter(Boolean)
        return { name, phones: numbers.map(number => phone(number, view.masks, view.mayCall)) }
      }
      // An agent's number is passed with masking off and calling on, whatever the view says.
      if (row.isPhone && row.value) return { name, phones: [phone(String(row.value), false, true)] }
      // The type and number of the card share one row, with "-" for a missing number.
      if (row.colName === 'cardType') return { name, value: `${row.fieldValue ?? ''} ${row.cardNo || '-'}` }
      // Takes the first filled one of the two. If neither is filled, the text for undefined is
      // drawn, which the tests expect to be "-".
      return { name, value: fieldDisplayText([row.value, row.fieldValue].find(isFilled)) }
    })
}
