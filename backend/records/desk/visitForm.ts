/** The fields of the desk's form, and how their values reach a customer. */
import type { CustomField } from '@/qvapp-vrz/components/customFromItem/fields'
import { applyEdit } from '../../server/service'
import type { Customer } from '../../world/customers'
import { agents } from '../../world/sales/agents'
import {
  certificateTypes,
  channelIds,
  intentLevels,
  knowWays,
  pathText,
  sourceGroups,
  sourceOption,
} from '../../world/sales/catalogue'
import { profileFields } from '../../world/profile'
import { type DeskVisit, deskVisits } from '../../world/sales/deskVisits'
import { opportunities, type Opportunity } from '../../world/sales/opportunities'
import { type Report, reports } from '../../world/sales/reports'
import { reportExtras } from '../marketing/reports'
import { intentLevelOf } from '../sales/customerCard'
import { applyCustomerForm, fieldsOf } from '../sales/customerForm'
import { opportunityOf, tagSources } from './visits'

/**
 * Keys count from 1, so "男 女" gives 1 for 男 and 2 for 女. The space separates options and cannot be
 * part of one.
 */
const optionsOf = (texts: string) =>
  texts.split(' ').map((fieldValue, at) => ({ fieldKey: at + 1, fieldValue }))
/**
 * The keys must agree with the customer's `gender` numbers, since `visitForm` looks them up here;
 * 0 finds no option and leaves the field empty.
 */
const genders = optionsOf('男 女')

/**
 * `more` is spread last and can replace any default, even the id: the field built from 6862 ends
 * up with the id "remark".
 */
const field = (
  fieldId: number,
  fieldClassify: number,
  fieldName: string,
  fieldFormat: number,
  more: CustomField = {},
): CustomField => ({
  fieldId: String(fieldId),
  fieldClassify,
  fieldName,
  fieldFormat,
  fieldValue: '',
  colName: '',
  required: 0,
  ...more,
})

/**
 * This id and the next must match their entries in `visitFields`, as both fields are handled apart
 * from the others.
 */
const houseTypeId = '6857'
const sourceId = '6863'

/**
 * A field's `colName` decides where `visitForm` finds its value: under that name in `columns`, or
 * else under the field's id in `dynamic`. The options of the last field are keyed from 0, unlike
 * those of `optionsOf`.
 */
const visitFields = [
  field(6851, 11, '客户电话', 1, { colName: 'phone', required: 1 }),
  field(6852, 11, '客户姓名', 1, { colName: 'name' }),
  field(6853, 11, '客户性别', 5, { colName: 'gender', required: 1, fieldValues: genders }),
  field(6854, 11, '认知途径', 1, { colName: 'knowWay' }),
  field(6855, 21, '意向等级', 5, { colName: 'intentLevel', fieldValues: intentLevels }),
  field(6856, 21, '来访人数', 3),
  field(6857, 21, '意向户型', 6, { fieldValues: optionsOf('两房 三房 四房 叠墅') }),
  field(6858, 21, '客户标签', 1, { colName: 'tag' }),
  field(6859, 25, '证件类型', 5, { colName: 'cardType', fieldValues: certificateTypes }),
  field(6860, 25, '证件号码', 1, { colName: 'cardNo' }),
  field(6861, 25, '居住地址', 1, { colName: 'addr' }),
  field(6862, 25, '备注', 2, { fieldId: 'remark', colName: 'remark' }),
  field(6863, 25, '获知渠道', 21, { fieldValues: sourceGroups }),
  field(6864, 25, '看重配套', 6, {
    fieldValues: ['医院,药店', '菜场,超市', '公园'].map((fieldValue, fieldKey) => ({ fieldKey, fieldValue })),
  }),
]

/**
 * Compares as text, so 1 and "1" find the same option. An unknown or missing key gives undefined,
 * which lets callers fall back with `??`.
 */
const textOf = (options: { fieldKey: number; fieldValue: string }[], key: unknown) =>
  options.find(option => String(option.fieldKey) === String(key))?.fieldValue

/** The desk sends only fields with a value, so the others of its form have been emptied. */
function dynamicValues({ dynamicFields }: { dynamicFields?: CustomField[] }): Record<string, any> {
  // No form was sent, so nothing counts as emptied and the caller's older values survive the
  // spread.
  if (!dynamicFields) return {}
  const entered = new Map(dynamicFields.map(one => [String(one.fieldId), one.fieldValue]))
  const own = visitFields.filter(({ colName }) => !colName || colName === 'remark')
  // Fields that were not sent get a key with undefined, and that key overwrites the older value
  // when the result is spread. The source arrives under the id of the chosen option, so it is
  // found among the keys, not the values.
  return {
    ...Object.fromEntries(own.map(({ fieldId }) => [fieldId, entered.get(String(fieldId))])),
    [sourceId]: [...entered.keys()].find(sourceOption),
  }
}

/** The profile has one house type, which the consultant may change; the desk may have entered more. */
function houseTypesOf({ customer, fields }: Opportunity) {
  const { house_type: current } = customer.profile
  // Makes a list of a missing, single or multiple value alike.
  const entered = [fields[houseTypeId] ?? []].flat()
  // With 两房 and 三房 entered, a current 三房 keeps both; a current 四房 replaces them, because the
  // consultant has changed it since.
  return entered.includes(current) ? entered : current && [current]
}

/** What the agent wrote about the customer, beyond name and number. */
const reportedFields = (report?: Report) =>
  fieldsOf(report && reportExtras.get(report.id)?.form).filter(
    ({ colName, fieldValue }) => fieldValue?.length && colName !== 'name' && colName !== 'phone',
  )

/**
 * The project's fields and the visitor's values. Those of a record that is not received yet win over the customer's,
 * and those over the report's.
 */
export function visitForm(estateId: string, record?: DeskVisit, one?: Opportunity, report?: Report) {
  // Once the visit has begun, the record's entries are ignored, since `startReception` has written
  // them to the customer.
  const saved = (!record?.visit && record?.fields) || {}
  const knowWay = saved.knowWay || one?.knowWayId || (report && '6253')
  // Stays empty when there is an opportunity, so the report's own form only fills in for a
  // customer who has none yet.
  const reported = Object.fromEntries(
    one ? [] : reportedFields(report).map(field => [field.colName, field] as const),
  )
  // `||` passes over an empty saved value, while `??` keeps it: an emptied `cardNo` stays empty
  // instead of bringing back the customer's.
  const columns: Record<string, unknown> = {
    name: saved.name || one?.customer.name,
    gender: textOf(genders, saved.gender || one?.customer.gender || report?.gender),
    knowWay: knowWay && `${knowWay}$$${pathText(knowWays, knowWay)}`,
    intentLevel: textOf(intentLevels, saved.intentLevel ?? (one && intentLevelOf(one.customer)?.fieldKey)),
    cardType: textOf(certificateTypes, saved.cardType || one?.cardType) ?? reported.cardType?.fieldValue,
    cardNo: saved.cardNo ?? one?.cardNo ?? reported.cardType?.cardNo,
    addr: saved.addr ?? one?.address,
  }
  // Later spreads win, so the order carries the precedence: report, opportunity, then what the
  // desk saved.
  const dynamic: Record<string, unknown> = {
    remark: reported.remark?.fieldValue,
    ...one?.fields,
    [houseTypeId]: one ? houseTypesOf(one) : reported.house_type && [reported.house_type.fieldValue].flat(),
    ...dynamicValues(saved),
  }
  // Not every project asks for tags.
  const asked = visitFields.filter(({ colName }) => colName !== 'tag' || estateId !== '1101')
  // `fieldName` is put back last so that the field keeps its caption when the option is spread
  // over it. The source is left out of the used fields because its choice already shows in
  // `cusOppFields`.
  return {
    // The chosen option's id stands in place of the field's own.
    cusOppFields: asked.map(({ fieldName, ...one }) =>
      one.fieldId === sourceId
        ? { ...one, ...sourceOption(dynamic[sourceId]), fieldName }
        : { ...one, fieldName },
    ),
    cusUsedOppFields: asked
      .filter(({ fieldId }) => fieldId !== sourceId)
      .map(({ fieldId, colName }) => ({ fieldId, fieldValue: columns[colName!] ?? dynamic[fieldId!] }))
      .filter(({ fieldValue }) => fieldValue),
  }
}

/** Begins the reception, and writes what the agent and then the desk entered to the customer. */
export function startReception(record: DeskVisit) {
  // Asked before the reception begins, so that it tells whether the customer was known beforehand.
  const isNew = !opportunityOf(record)
  const visit = deskVisits.receive(record)
  // Read only after `receive`; the `!` relies on the record having a customer by then.
  const customer = record.customer!
  const one = opportunities.of(customer)
  const saved = record.fields
  const report = reports.find(record.estateId, record.reportId)
  visit.isLive = true
  // For a known customer the report's form is not applied, so it cannot overwrite what is already
  // on record.
  if (isNew) applyCustomerForm(one, [{ data: reportedFields(report) }])
  customer.name = record.name || customer.name
  // Once set, the flag stays, even if the phone number no longer contains an asterisk.
  one.hiddenPhone ||= customer.phone.includes('*')
  // A report decides the channel only on the first visit. Otherwise `ifEffective` 0 makes the
  // customer a walk-in, and in all other cases the channel stays as it was.
  if (visit.ordinal === 1 && report) one.channelId = agents.find(record.estateId, report.agentId)!.channelId
  else if (saved.ifEffective === 0) one.channelId = channelIds.walkIn
  // Without the desk's form the edits below have nothing to go by.
  if (!saved.dynamicFields) return
  // Keeps "not sent" apart from "emptied": undefined stays undefined, while an empty text becomes
  // `otherwise`, which is 0 for the gender and 1 for the card type.
  const numberIn = (value: unknown, otherwise: number) =>
    value === undefined ? undefined : Number(value) || otherwise
  applyEdit(customer, {
    gender: numberIn(saved.gender, 0) as Customer['gender'] | undefined,
    intentLevel: textOf(intentLevels, saved.intentLevel)?.[0],
  })
  // The old `fields` are spread first to keep keys outside the desk's form; those the desk emptied
  // are then overwritten with undefined.
  applyEdit(one, {
    cardType: numberIn(saved.cardType, 1),
    cardNo: saved.cardNo,
    address: saved.addr,
    knowWayId: saved.knowWay,
    tags: saved.tags && tagSources(saved.tags),
    fields: { ...one.fields, ...dynamicValues(saved) },
  })
  // The profile holds a single house type, so only the first one entered is taken.
  const [houseType] = [dynamicValues(saved)[houseTypeId]].flat()
  const { values = [] } = profileFields(record.estateId).find(({ code }) => code === 'house_type') ?? {}
  // An empty choice clears the profile's house type. One that the project's profile field does not
  // list leaves it unchanged and is kept only in the opportunity's `fields`.
  if (!houseType || values.includes(houseType)) customer.profile.house_type = houseType ?? ''
}
