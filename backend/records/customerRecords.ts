/*
 * Turns a customer of the world into the records that the list and the detail page receive, as
 * seen by the person who asks. `shared` gives the common part; `customerRow` adds the last visit,
 * tags and latest follow-ups, and `customerRecord` adds the profile grouped by class. The person
 * decides whether the phone number is masked and which flags are set. Both read the visit through
 * `lastVisit`, which renews a reception in service, so building a record can also change the
 * world.
 */
import type { CustomerRecord } from '@/api/customerApi'
import { fieldValue } from './formFields'
import { profileField } from './profileField'
import { world } from '../world'
import { collaborations } from '../world/collaborations'
import { type Customer, openTodos } from '../world/customers'
import type { Person } from '../world/people'
import type { Visit } from '../world/visits'

/** The world's things as the services show them: the same record wherever a request answers it. */

const ordinalNames = ['首访', '复访', '三访', '四访', '五访及以上']
/**
 * Names only the states of a reception under way. Any other state, or no visit, becomes "UN_KNOW"
 * in `customerRecord`.
 */
const receptionStates: Record<string, CustomerRecord['aiVoiceStatus']> = {
  IN_SERVICE: 'IN_SERVICE',
  IN_SYNC: 'IN_SYNC',
}
/**
 * Indexed by `dealStatus`; 0 gives the empty text, so the position of each name matters.
 */
const dealNames = ['', '认筹', '认购', '签约']

/**
 * Gives undefined for a customer without visits. It takes the last entry, so it relies on
 * `ofCustomer` listing the oldest visit first. A list row comes here twice, directly and through
 * `builtIn`.
 */
function lastVisit(customer: Customer): Visit | undefined {
  const visit = world.visits.ofCustomer(customer.vorId).at(-1)
  // Or list and customer page would tell two beginnings of a talk that has started anew.
  if (visit?.state === 'IN_SERVICE') world.receptions.renew(visit)
  return visit
}

/**
 * Only the customer's own consultant sees the full number. A manager gets it masked, even though
 * `authorityOf` lets them edit.
 */
export const phoneFor = (customer: Customer, user: Person) =>
  customer.consultantId === user.id ? customer.phone : world.customers.maskPhone(customer.phone)

/** What a person may do with a customer. */
export function authorityOf({ user }: { user: Person }, customer: Customer) {
  // Rights from a collaboration are looked up only for people who are neither the consultant nor a
  // manager of the project, so a collaboration cannot lower the rights of those two.
  if (customer.consultantId === user.id || world.people.manages(user, customer.estateId)) return 'EDIT'
  return collaborations.rightOf(customer, user.id)
}

/** For records that name no gender, by which the app would choose a face. */
export const faceOf = ({ avatar, gender }: Customer) => {
  // `gender` is the index: 0 unknown, 1 man, 2 girl. The face is used only when the avatar has no
  // url.
  const face = ['unknown', 'man', 'girl'][gender]
  return avatar.url ? avatar : { id: '', url: `/oss/vazaviv/vorane/base-avatar/face-${face}.png` }
}

/** What list and detail have in common. */
const shared = (customer: Customer, user: Person): Partial<CustomerRecord> => ({
  id: customer.vorId,
  cusName: customer.name,
  cusPhone: phoneFor(customer, user),
  internationalAreaCode: customer.areaCode,
  avatar: customer.avatar,
  consultantName: world.people.find(customer.consultantId)?.name ?? '',
  intentLevel: customer.intentLevel,
  aiIntentLevel: customer.aiIntentLevel,
  visitStatus: Math.min(customer.visitCount, 5),
  hasVisit: customer.visitCount > 0,
  visitTime: customer.lastVisitTime,
  createTime: customer.createTime,
  dealStatus: customer.dealStatus,
  reserveTime: customer.reserveTime,
  subscribeTime: customer.subscribeTime,
  signTime: customer.signTime,
  serviceScore: customer.serviceScore,
  valid: customer.valid,
  focus: customer.followerIds.includes(user.id) ? 1 : 0,
  predict: customer.predict,
  isFocusBtn: true,
  isValidBtn: authorityOf({ user }, customer) === 'EDIT',
})

/**
 * Every profile field of the project is returned, with an empty value where the customer has none,
 * so the set of fields does not depend on the customer.
 */
const fieldsOf = (customer: Customer) =>
  world.customers
    .profileFields(customer.estateId)
    .map(field => ({ ...field, value: customer.profile[field.code] ?? '' }))

/** The fields that every customer has, by the codes of the card configuration. */
function builtIn(customer: Customer, user: Person) {
  const visit = lastVisit(customer)
  // Each entry is code, name and value, named by the `map` at the end. A `visitCount` of 7 is
  // capped at 5 and reads index 4, "五访及以上"; a count of 0 reads index -1, finds nothing and becomes
  // "未到访". The duration stays empty until the visit has an end time.
  return [
    ['name', '客户姓名', customer.name],
    ['phone', '手机号', phoneFor(customer, user)],
    ['todo', '待办提醒', openTodos(customer)[0]?.title ?? ''],
    ['visit_status', '到访状态', ordinalNames[Math.min(customer.visitCount, 5) - 1] ?? '未到访'],
    ['intent_level', '意向等级', customer.intentLevel && `${customer.intentLevel}级`],
    ['ai_intent_level', 'AI意向等级', customer.aiIntentLevel && `${customer.aiIntentLevel}级`],
    ['deal_status', '成交状态', dealNames[customer.dealStatus]],
    ['last_visit_duration', '最近接待时长', visit?.endTime ? world.visits.durationText(visit) : ''],
    ['service_score', '服务分', customer.serviceScore ? String(customer.serviceScore) : ''],
    [
      'event',
      '最近动态',
      visit ? `${visit.startTime.slice(5, 16)} ${ordinalNames[Math.min(visit.ordinal, 5) - 1]}` : '',
    ],
    ['describe', '客户描述', customer.describe],
  ].map(([code, name, value]) => ({ code, name, value }))
}

export function customerRow(customer: Customer, user: Person) {
  // Comes before the recordings are read, so that a reception in service has been renewed by then.
  const visit = lastVisit(customer)
  // An empty list without a visit.
  const recordings = visit ? world.recordings.ofVisit(visit.id) : []
  // `audioDuration` adds up all recordings of the visit. "INCOMPLETE_AUDIO" needs a finished visit
  // with a reason for the missing audio; otherwise the visit's own state is shown. Follow-ups are
  // reversed before the cut, so the three last in the world's order come out, the last one first.
  return {
    ...shared(customer, user),
    vorId: customer.vorId,
    gender: customer.gender,
    consultantId: customer.consultantId,
    lastEventTime: customer.lastEventTime,
    isShare: customer.sharedIds.includes(user.id),
    todos: openTodos(customer),
    tags: [...builtIn(customer, user), ...fieldsOf(customer)].map(({ name, value }) => ({
      tagName: name,
      tagValue: value,
    })),
    lastVisit: visit && { specialVisit: visit.special, specialReason: visit.specialReason },
    aivoicePropertyV2: visit && {
      interflow: true,
      audioDuration: recordings.reduce((sum, recording) => sum + recording.duration, 0),
      noAudioReasonEnums: visit.noAudioReason || null,
      virtuallyAudioStatus: visit.state === 'DONE' && visit.noAudioReason ? 'INCOMPLETE_AUDIO' : visit.state,
      startVisitTime: visit.startTime,
      virtuallyVisitId: visit.receptionId,
    },
    followOptions: world.follows
      .ofCustomer(customer)
      .toReversed()
      .slice(0, 3)
      .map(({ id, method, time, connected, duration, count }) => ({
        followId: id,
        method,
        followTime: time,
        callConnected: connected,
        duration,
        count,
      })),
  } satisfies CustomerRecord
}

/** The fields of a profile that every project has. */
export const basicFields = (customer: Customer) => [
  {
    fieldId: '201',
    code: 'intent_level',
    name: '意向等级',
    value: customer.intentLevel || customer.aiIntentLevel,
  },
  { fieldId: '202', code: 'describe', name: '客户描述', value: customer.describe },
  { fieldId: '203', code: 'gender', name: '客户性别', value: fieldValue(customer, 'gender') },
]

/** The number of the detail record; the rows of a list carry the platform's number as `id`. */
export const recordIdOf = ({ vorId }: Customer) => `4${vorId.slice(1)}`

/** The whole record of one customer. */
export function customerRecord(customer: Customer, user: Person) {
  const fields = fieldsOf(customer)
  // `profileField` is given the customer once and returns the function that converts each field.
  const asField = profileField(customer)
  const visit = lastVisit(customer)
  return {
    ...shared(customer, user),
    id: recordIdOf(customer),
    avatar: faceOf(customer),
    mappingList: world.customers.mappingList(customer),
    aiVoiceStatus: receptionStates[visit?.state ?? ''] ?? 'UN_KNOW',
    tagClassList: [
      { name: '基本信息', noShow: false, tags: basicFields(customer).map(asField) },
      ...[...new Set(fields.map(field => field.className))].map(name => ({
        name,
        noShow: false,
        tags: fields.filter(field => field.className === name).map(asField),
      })),
    ],
    todoList: customer.todos,
  } satisfies Partial<CustomerRecord>
}
