/*
 * Registers visitors and connects their visits to badge receptions and recordings. checkPhone
 * looks for customers with a number, and the id it returns can be given to create, which reuses or
 * adds the customer, applies the order's edits, adds the visit and matches a waiting reception.
 * Where no reception was matched at that moment, the two bind routes make the connection later,
 * with visit-list offering candidates. Visits named in those routes pass requireVisit, which
 * checks the user's part in them.
 */
import type {
  VisitorOrderCreate,
  VisitorPhoneCheck,
  VisitorPhoneMatch,
} from '@/qvapp-aicard/visitorOrder/api'
import { phoneFor } from '#backend/records/customerRecords'
import { applyTags } from '#backend/records/formFields'
import { requireReception, visitWithCustomer } from '#backend/records/virtualVisitRecords'
import { type Call, applyEdit, defineService, paged, refuse } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { analysisModels } from '#backend/world/models'
import { opportunities } from '#backend/world/sales/opportunities'
import { stamp } from '#backend/world/time'
import { fits } from '../customer/forms'

/**
 * The order counts: by-user returns the first few entries, so a person with one type gets
 * reception. A person without an entry in typeCounts gets them all, since slice with an undefined
 * end runs to the end.
 */
const communicationTypes = [
  { code: 'reception', name: '接待' },
  { code: 'negotiation', name: '谈单' },
  { code: 'maintain', name: '客户维护' },
]
/** Most people have all types; these have one, and none. */
const typeCounts: Record<string, number> = { '9016': 1, '9006': 0 }

function checkPhone({ world, user, session, body }: Call<VisitorPhoneCheck>): VisitorPhoneMatch {
  const phone = body.phone || refuse('400', '手机号不能为空')
  // The first ten characters are the date, which row compares with the start of each visit's
  // startTime to find one on the same day.
  const day = (body.visitTime || stamp()).slice(0, 10)
  // The full number is shown only if it was typed exactly; otherwise phoneFor decides what this
  // user sees.
  const row = (customer: Customer) => ({
    id: customer.aivoiceId,
    userId: customer.consultantId,
    user: customer.consultantId
      ? { id: customer.consultantId, name: world.people.get(customer.consultantId).name }
      : undefined,
    name: customer.name,
    phone: customer.phone === phone ? phone : phoneFor(customer, user),
    gender: customer.gender,
    internationalAreaCode: customer.areaCode,
    sameDayLastVisitId: world.visits.ofCustomer(customer.vorId).findLast(one => one.startTime.startsWith(day))
      ?.id,
  })
  const found = world.customers
    .ofEstate(session.estateId)
    .filter(one => one.areaCode === (body.internationalAreaCode || '0086') && fits(one.phone, phone))
  // A number with hidden digits is never precise, even if a customer is stored with the very same
  // text, because several people may fit it.
  const precise = phone.includes('*') ? undefined : found.find(one => one.phone === phone)
  if (precise) return { matchType: 1, preciseCustomer: row(precise) }
  // Type 2 means that numbers fit without being equal, and at most 20 are listed. Type 0 means
  // that none fits.
  return found.length ? { matchType: 2, suspectedCustomers: found.slice(0, 20).map(row) } : { matchType: 0 }
}

function create({ world, user, session: { estateId }, body }: Call<VisitorOrderCreate>) {
  // The phone may be left out only when a customer is named; it is then an empty string, which the
  // later steps can test.
  const phone = body.phone || (body.customerId ? '' : refuse('400', '手机号不能为空'))
  const sale =
    world.people.ofEstate(estateId).find(({ id }) => id === String(body.userId)) ??
    refuse('400', '主销不是本项目的人员')
  const startTime = body.visitTime || refuse('400', '到访时间不能为空')
  // Times compare as text, and a visit at this very moment is still accepted.
  if (startTime > stamp()) refuse('400', '到访时间不能晚于当前时间')
  const known = body.customerId ? world.customers.byAivoice(body.customerId) : undefined
  // An unknown customer has an undefined estateId, so this one comparison refuses it along with
  // customers of other estates.
  if (body.customerId && known?.estateId !== estateId) refuse('400', '客户不存在')
  // Different people may share a number with hidden digits.
  const twin = known || phone.includes('*') ? undefined : world.customers.byPhone(estateId, phone)
  if (twin) refuse('400', `该手机号已登记为客户 ${twin.name}，请重新选择`)
  // The name is required only on the path that adds a customer. createTime is the time of the
  // visit, not of this request, so an order entered late does not make the customer newer than the
  // visit.
  const customer =
    known ??
    world.customers.add(estateId, {
      name: body.name || refuse('400', '客户姓名不能为空'),
      phone,
      areaCode: body.internationalAreaCode || '0086',
      consultantId: sale.id,
      createTime: startTime,
    })
  // A known customer keeps the consultant it has; only one without any goes to the sale of this
  // order.
  customer.consultantId ||= sale.id
  // Must be worked out before applyEdit replaces the stored phone. With 137****6120 stored,
  // 13755506120 completes it, while 13755506121 does not fit and 137****6120 is not all digits.
  const isCompleted = customer.phone.includes('*') && /^\d+$/.test(phone) && fits(customer.phone, phone)
  if (isCompleted) opportunities.of(customer).hiddenPhone = false
  // Fields that are undefined leave the customer as it is, while an empty string clears. Hence an
  // empty name is turned into undefined, but an empty intentLevel goes through.
  applyEdit(customer, {
    name: body.name || undefined,
    gender: body.gender as Customer['gender'],
    intentLevel: body.intentLevel,
    // A known customer's own number stays; its hidden digits are filled in.
    ...((!customer.phone || isCompleted) && { phone, areaCode: body.internationalAreaCode }),
  })
  applyTags(
    customer,
    (body.tags ?? []).filter(({ tagName }) => tagName !== '意向等级'),
  )
  // The badge of the sale is tried first, then that of the user who enters the order.
  const reception =
    world.virtualVisits.unmatchedAt(sale.id, estateId, startTime) ??
    world.virtualVisits.unmatchedAt(user.id, estateId, startTime)
  // The visit starts without audio. Helper ids become strings before duplicates are dropped, and
  // the sale is no helper of its own: 9011, '9011' and 9012 with sale '9011' leave '9012'.
  const visit = world.visits.add(customer, {
    startTime,
    userId: sale.id,
    helperIds: [...new Set((body.minorUserIds ?? []).map(String))].filter(id => id !== sale.id),
    state: 'NO_AUDIO',
    noAudioReason: 'NO_OPEN',
    ...(reception && { receptionId: reception.receptionId }),
  })
  if (reception) world.virtualVisits.match(reception, visit)
  return visit.id
}

function requireVisit({ world, user }: Call, id: unknown) {
  const visit = world.visits.find(id) ?? refuse('400', '来访单不存在')
  const takesPart = visit.userId === user.id || visit.helperIds.includes(user.id)
  if (!takesPart && !world.people.manages(user, visit.estateId)) refuse('403', '暂无权限操作该来访单')
  return visit
}

export default defineService({
  'GET /ai-voice/communication': () => communicationTypes.map(({ code }) => code),
  'GET /ai-voice/communication/v2': () => communicationTypes,
  'GET /ai-voice/communication/v2/by-user': ({ query }) =>
    communicationTypes.slice(0, typeCounts[query.userId]),
  'POST /ai-voice/app/visit/add-next': checkPhone,
  'POST /ai-voice/app/visit': create,

  'GET /ai-voice/visit/customer-id': ({ world, query }) =>
    world.customers.find(world.visits.find(query.visitId)?.vorId)?.aivoiceId ?? refuse('400', '来访单不存在'),
  'GET /ai-voice/visit/visit-list': ({ world, user, session, query }) => {
    // Managers may ask for one person, or for everybody by leaving userId out. For others the
    // query's userId is ignored and their own id is used.
    const userId = world.people.manages(user, session.estateId) ? query.userId : user.id
    const key = (query.key ?? '').trim()
    // An empty key is contained in every name, so it filters nothing. hasAudio is compared as the
    // text 'true' or 'false', and without that filter the value is compared with itself. Visits
    // whose customer is not found are dropped.
    const found = world.virtualVisits.ofEstate(session.estateId).filter(one => {
      const customer = world.customers.find(one.vorId)
      const isFound = customer && (customer.name.includes(key) || customer.phone.includes(key))
      const hasAudio = String(one.recordingIds.length > 0)
      const isSpecial = query.visitSpecial === '0' && world.visits.find(one.id)?.special
      return (
        isFound &&
        (!userId || one.userId === userId) &&
        (query.hasAudio || hasAudio) === hasAudio &&
        !isSpecial
      )
    })
    // Candidates for a recording: the visits closest to it in time come first.
    const recorded = query.audioId && world.recordings.find(query.audioId)?.startTime
    const distance = (time: string) => Math.abs(Date.parse(time) - Date.parse(recorded || ''))
    // Sorted before paging, so that the first page holds the nearest visits of the whole list.
    if (recorded) found.sort((a, b) => distance(a.startTime) - distance(b.startTime))
    const page = paged(found, query)
    return { ...page, content: page.content.map(one => visitWithCustomer(one, user)) }
  },
  'POST /ai-voice/app/virtually/visit/virtually-visit/bind': call => {
    const reception = requireReception(call, call.body.virtuallyId)
    const visit = requireVisit(call, call.body.visitId)
    // A reception has an id only once it is matched, so a second match is refused.
    if (reception.id) refuse('400', '该接待已匹配来访单')
    if (['IN_SERVICE', 'IN_SYNC'].includes(visit.state)) refuse('400', '该来访单的接待尚未完成')
    call.world.virtualVisits.match(reception, visit)
  },
  'POST /ai-voice/audio/bind-visits': call => {
    const { world, user, body } = call
    const recording = world.recordings.find(body.audioId) ?? refuse('400', '录音不存在')
    if (recording.userId !== user.id && !world.people.manages(user, recording.estateId))
      refuse('403', '暂无权限绑定该录音')
    // Each visit is checked before rebind takes anything off, so a refused id leaves the old
    // bindings in place.
    const visits = ((body.visitIds ?? []) as string[]).map(id => requireVisit(call, id))
    if (!visits.length) refuse('400', '请选择来访单')
    // Rebinding first removes the recording from the estate's visits, so that afterwards only the
    // chosen ones there hold it.
    if (body.rebind)
      for (const visit of world.visits.ofEstate(recording.estateId)) world.recordings.unbind(recording, visit)
    const modelIds = ((body.modelIds ?? []) as unknown[]).map(String)
    for (const visit of visits) {
      world.virtualVisits.bindRecording(recording, visit)
      // Without chosen models, the visit's present choice is left alone.
      if (modelIds.length) analysisModels.choose(visit, modelIds)
    }
  },
})
