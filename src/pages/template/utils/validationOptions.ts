/** Turns a record of any kind into the one form that the effect check works with. */
import { classifyValidationScene } from '@/api/template-records'
import { listOf } from '@/qv-base/http/dataOf'
import { customerPhoneText } from '@/utils/customerText'
import { durationText, durationWordings } from '@/utils/duration'
import { firstFilled, firstText, recordOf, type LooseRecord } from '@/utils/looseFields'
import { faceOfGender } from '@/utils/pictures'

/**
 * `rawData` is the record the option was mapped from, and is enough to build it again. `mode` and
 * `renderType` differ for two kinds: customers are `overview`, and meetings are drawn as
 * `recording`.
 */
export interface ValidationSourceOption {
  id: string
  renderType: 'customer' | 'follow' | 'note' | 'staff' | 'recording'
  rawData: LooseRecord
  mode: 'overview' | 'follow' | 'note' | 'staff' | 'meeting'
  bizId: string
  customerId?: string
  /**
   * Empty for staff and meetings, which have no customer.
   */
  vorId: string
  name: string
  phone: string
  avatarUrl: string
  avatarDefaultUrl: string
  avatarText: string
  cardSubText: string
  cardMetaText: string
  listTitle: string
  listSubText: string
  listMetaText: string
  staffUserId?: string
  teamName?: string
}
type Mapper = (record: LooseRecord) => ValidationSourceOption

/**
 * Spreading splits by code point, so a character outside the basic plane isn't cut in half. An
 * empty name gives an empty text.
 */
const initialOf = (name: string) => [...name][0] ?? ''
const joined = (...parts: string[]) => parts.filter(Boolean).join(' · ')
const phoneOf = (record: LooseRecord, ...paths: string[]) => customerPhoneText(firstText(record, ...paths))
const noPhone = '暂无手机号'

/** The display fields that customers and follow-ups share. */
function customerFields(id: string, name: string, phone: string, consultant: string, meta: string) {
  // The title falls back to the id, but the initial above the picture is taken from the real name
  // only, and so stays empty for a nameless customer.
  const title = name || `客户${id}`
  return {
    id,
    name: title,
    phone,
    avatarText: initialOf(name),
    cardSubText: phone || noPhone,
    cardMetaText: meta,
    listTitle: title,
    listSubText: joined(phone, consultant),
    listMetaText: meta,
  }
}

/**
 * The three ids look through the same fields in a different order. A record with `id` 1 and
 * `customerId` 2 gets `id` '1', but '2' as `bizId`, `customerId` and `vorId`. The level's suffix
 * is added only when there is a level.
 */
const mapCustomer: Mapper = record => {
  const text = (...paths: string[]) => firstText(record, ...paths)
  const customerId = text('customerId', 'id', 'vorId')
  return {
    ...customerFields(
      text('id', 'vorId', 'customerId'),
      text('cusName', 'name', 'customerName'),
      phoneOf(record, 'cusPhone', 'phone', 'mobile'),
      text('consultantName', 'majorSaleName'),
      text('intentLevel') && `${text('intentLevel')}级`,
    ),
    renderType: 'customer',
    mode: 'overview',
    rawData: record,
    bizId: customerId,
    customerId,
    vorId: text('vorId', 'customerId', 'id'),
    avatarUrl: text('avatar.url', 'customerAvatar'),
    avatarDefaultUrl: faceOfGender(firstFilled(record, 'gender', 'customerGender')),
  }
}

/**
 * Customer details may lie on the follow-up itself or in its nested `customer`; the follow-up's
 * own come first. `id` and `bizId` name the follow-up, whereas `customerId` and `vorId` both name
 * the customer.
 */
const mapFollow: Mapper = record => {
  const text = (...paths: string[]) => firstText(record, ...paths)
  const id = text('lastFollowId', 'followId', 'id')
  const vorId = text('vorId', 'customer.vorId')
  // A missing count gives NaN, which is falsy like 0, so neither shows a follow-up text.
  const count = Number(record.followFrequency)
  return {
    ...customerFields(
      id,
      text('customerName', 'name', 'customer.cusName', 'customer.name'),
      phoneOf(record, 'cusPhone', 'phone', 'customer.cusPhone', 'customer.phone'),
      text('consultantName', 'customer.consultantName'),
      count ? `已跟进 ${count}次` : '',
    ),
    renderType: 'follow',
    mode: 'follow',
    rawData: record,
    bizId: id,
    customerId: vorId,
    vorId,
    avatarUrl: text('avatar.url', 'customerAvatar', 'customer.avatar.url', 'customer.customerAvatar'),
    avatarDefaultUrl: faceOfGender(firstFilled(record, 'gender', 'customer.gender')),
  }
}

/** Undefined for a record that says nothing about a person. */
function mapSourcePerson(record: LooseRecord) {
  const text = (...paths: string[]) => firstText(record, ...paths)
  // This id may be that of a visit or a recording. It serves for `vorId` and the fallback name,
  // but `customerId` below is filled from its own field alone.
  const id = text('customerId', 'visitId', 'audioId', 'id')
  const name = text('name', 'cusName', 'customerName')
  const phone = phoneOf(record, 'phone', 'cusPhone', 'mobile')
  // Lets `mapNoteSourceOption` pass over an empty visitor and take the next one.
  if (!id && !name && !phone) return undefined
  return {
    customerId: text('customerId'),
    vorId: text('vorId') || id,
    name: name || `客户${id}`,
    phone,
    avatarUrl: text('customerAvatar.url', 'customerAvatar', 'avatar.url'),
    avatarDefaultUrl: faceOfGender(firstFilled(record, 'gender', 'customerGender')),
    avatarText: initialOf(name),
  }
}

/** Services send either seconds or milliseconds; only the size tells them apart. */
function noteDurationText(duration: unknown) {
  // The comparison is strict, so exactly 100000 still counts as seconds, while 150000 becomes 150
  // seconds. Zero and unreadable values give an empty text, which lets the card fall back to other
  // wording.
  const value = Number(duration) || 0
  return value ? durationText(value > 100_000 ? value / 1000 : value, durationWordings.tidy) : ''
}

/**
 * The note's own ids take precedence over the person's, and the person supplies name, phone and
 * picture. With no usable person, the name falls back to the title and then to the id.
 */
const mapNoteSourceOption: Mapper = record => {
  const text = (...paths: string[]) => firstText(record, ...paths)
  const id = text('id', 'noteId', 'customerId')
  const visitors = listOf(record.visitCustomerList)
  // Presents the note as if it were a visitor, with its name and phone under the keys that
  // `mapSourcePerson` reads first. It is used only when the visitor list is empty.
  const own = {
    ...record,
    name: text('name', 'customerName', 'cusName', 'visitCustomerName'),
    phone: text('customerPhone', 'phone', 'cusPhone'),
  }
  // Takes the first visitor that says anything. If there are visitors but all are blank, the
  // result is undefined and the note's `own` details aren't tried.
  const person = (visitors.length ? visitors : [own]).map(mapSourcePerson).find(Boolean)
  const { name = '', phone = '' } = person ?? {}
  const title = text('noteTitle', 'customerName', 'title', 'audioName')
  const duration = noteDurationText(firstFilled(record, 'duration', 'audioDuration', 'visitDuration'))
  return {
    id,
    renderType: 'note',
    mode: 'note',
    rawData: record,
    bizId: id,
    customerId: text('customerId') || person?.customerId || '',
    vorId: text('vorId') || person?.vorId || id,
    name: name || title || `客户${id}`,
    phone,
    avatarUrl: person?.avatarUrl ?? '',
    avatarDefaultUrl: person?.avatarDefaultUrl ?? faceOfGender(0),
    avatarText: person?.avatarText || initialOf(name || title),
    cardSubText: phone || duration || noPhone,
    cardMetaText: title,
    listTitle: title || name || `录音${id}`,
    listSubText: joined(name, phone),
    listMetaText: duration,
  }
}

/**
 * `avatar` may be the address itself or an object that holds it, so both shapes are looked up.
 */
export const staffPicture = (record: LooseRecord) =>
  firstText(record, 'avatar', 'avatar.url', 'avatar.fullUrl', 'avatar.path')

/**
 * Fills the required customer fields of kinds that have no customer.
 */
const withoutCustomer = { vorId: '', phone: '', avatarDefaultUrl: '' }

/**
 * Besides plain staff records, this reads `staffUserId`, `avatarUrl` and `cardSubText`, the names
 * that an option uses. A nameless record with id 3 shows as 销售3 with the initial 销.
 */
const mapStaff: Mapper = record => {
  const id = firstText(record, 'userId', 'staffUserId', 'id')
  const name = firstText(record, 'name', 'staffName')
  const teamName = firstText(record, 'teamName', 'cardSubText')
  return {
    ...withoutCustomer,
    id,
    renderType: 'staff',
    mode: 'staff',
    rawData: record,
    bizId: id,
    staffUserId: id,
    customerId: '',
    name: name || `销售${id}`,
    teamName,
    avatarUrl: firstText(record, 'avatarUrl') || staffPicture(record),
    avatarText: initialOf(name || '销'),
    cardSubText: teamName || '暂无团队信息',
    cardMetaText: '',
    listTitle: name || `销售${id}`,
    listSubText: teamName,
    listMetaText: '',
  }
}

const mapMeeting: Mapper = record => {
  // An option may come in instead of a recording. Its inner record is unpacked, so that repeated
  // mapping doesn't nest one option in another.
  const rawData = record.renderType === 'recording' ? recordOf(record.rawData) : record
  // `field` is read from the recording, the fallbacks from the outer record, where an option keeps
  // the values it has already worked out. For a plain recording both are the same object.
  const text = (field: string, ...fallbacks: string[]) =>
    firstText(rawData, field) || firstText(record, ...fallbacks)
  const id = text('audioId', 'bizId', 'id')
  // Without an id the name stays empty instead of becoming a bare 录音.
  const name = text('audioShowName', 'name') || (id && `录音${id}`)
  const owner = text('consultantName', 'cardSubText')
  const time = text('startTime', 'cardMetaText')
  return {
    ...withoutCustomer,
    id,
    renderType: 'recording',
    mode: 'meeting',
    rawData,
    bizId: id,
    name,
    avatarUrl: '',
    avatarText: '录',
    cardSubText: owner,
    cardMetaText: time,
    listTitle: name,
    listSubText: owner,
    listMetaText: time,
  }
}

/**
 * The keys must cover each kind that `classifyValidationScene` can return, since the lookup below
 * has no fallback.
 */
const mappers = {
  customer: mapCustomer,
  follow: mapFollow,
  note: mapNoteSourceOption,
  staff: mapStaff,
  meeting: mapMeeting,
}

/**
 * The scene picks the mapper, not the record's shape, so a record has to be mapped with the scene
 * it was fetched for.
 */
export const mapValidationSourceOption = (sceneCode: string, record: unknown) =>
  mappers[classifyValidationScene(sceneCode)](recordOf(record))
