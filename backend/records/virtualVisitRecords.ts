/** Badge receptions as the services show them. */
import type { VisitWithCustomer } from '@/api/visitor-order'
import type { ReceptionTodoVisit } from '@/qvapp-aicard/receive/api'
import type { VirtualVisit } from '@/utils/virtualVisit'
import { faceOf, phoneFor } from './customerRecords'
import { talkNameOf } from './recordingRecords'
import { type Call, refuse } from '../server/service'
import { world } from '../world'
import type { Person } from '../world/people'
import type { BadgeReception } from '../world/virtualVisits'
import { toMinute } from '#backend/world/time'

/** The reception, if the caller may act on it. */
export function requireReception({ user }: Call, id: unknown): BadgeReception {
  // Existence comes first because the next check reads the reception's owner and estate. Both
  // checks rely on `refuse` not returning.
  const reception = world.virtualVisits.find(id) ?? refuse('400', '接待不存在')
  // Being the receiver or managing the reception's estate is enough; a caller who is neither is
  // refused.
  if (reception.userId !== user.id && !world.people.manages(user, reception.estateId))
    refuse('403', '暂无权限操作该接待')
  return reception
}

/** The badge's file arrives only after the reception. */
const syncStates = { IN_SERVICE: 5, IN_SYNC: 2, NO_AUDIO: 0, DONE: 0 }
/**
 * Both tables are read without a fallback, so a new state needs an entry in each. NO_AUDIO and
 * DONE share their values here; `audioStatus` tells them apart.
 */
const serviceStatuses = { IN_SERVICE: 10, IN_SYNC: 20, NO_AUDIO: -1, DONE: -1 }

function audioStatusOf({ state, noAudioReason }: BadgeReception) {
  // The state goes before the reason: a reception without audio reports NO_AUDIO even if a reason
  // is recorded too.
  if (state === 'NO_AUDIO') return 'NO_AUDIO'
  return noAudioReason ? 'INCOMPLETE_AUDIO' : undefined
}

export function virtualVisitRecord(reception: BadgeReception, user: Person) {
  // A reception may have no visit yet. Then `mateVisitId` is '0', `visitInfo` is undefined and the
  // customer's status counts as that of a first visit.
  const visit = reception.id ? world.visits.find(reception.id) : undefined
  // Reading the record has a side effect: while the visit is in service, each call also renews its
  // reception.
  if (visit?.state === 'IN_SERVICE') world.receptions.renew(visit)
  const customer = world.customers.find(reception.vorId)
  // Every listed id must have a recording, since the durations are summed below without a check.
  const audios = reception.recordingIds.map(id => world.recordings.find(id)!)
  // Two fields depend on this: only 'INCOMPLETE_AUDIO' turns `audioFragmentFull` to -1, while
  // NO_AUDIO leaves it at 1.
  const audioStatus = audioStatusOf(reception)
  return {
    id: reception.receptionId,
    userId: reception.userId,
    startVisitTime: reception.startTime,
    endVisitTime: reception.endTime,
    manualEndStatus: reception.isManualEnd ? 1 : 0,
    serviceStatus: serviceStatuses[reception.state],
    mateVisitId: reception.id || '0',
    mateAudioIds: reception.recordingIds,
    mateAudioId: reception.recordingIds[0] ?? '0',
    syncAudio: syncStates[reception.state],
    duration: audios.reduce((sum, { duration }) => sum + duration, 0),
    audioFragmentFull: audioStatus === 'INCOMPLETE_AUDIO' ? -1 : 1,
    audioStatus,
    noAudioReason: reception.noAudioReason || undefined,
    isDelay: reception.noAudioReason === 'VISIT_NO_IN_TIME' ? 0 : 1,
    isDelayedOpen: false,
    customerInfo: customer && {
      name: customer.name,
      phone: world.customers.maskPhone(phoneFor(customer, user)),
      gender: customer.gender,
      customerAvatar: faceOf(customer),
      cusStatus: Math.min(visit?.ordinal ?? 1, 5),
    },
    visitInfo: visit && { id: visit.id, isSpecial: Boolean(visit.special) },
    sn: audios[0]?.sn,
    audioName: audios[0] ? talkNameOf(audios[0]) : `录音_${reception.startTime}`,
    virtuallyType: 1,
  } satisfies VirtualVisit & ReceptionTodoVisit
}

/** A visit with its customer, as arrival prompts and visit lists show it. */
export function visitWithCustomer(reception: BadgeReception, user: Person) {
  // Unlike `virtualVisitRecord`, this needs a reception that already has its visit and customer;
  // without them the reads below throw.
  const visit = world.visits.find(reception.id)!
  const customer = world.customers.find(visit.vorId)!
  // `cusStatus` is offset by 30 and capped: the second visit gives 32, the fifth and later ones
  // 35. The record above uses the same cap without the offset.
  return {
    virtuallyVisitId: visit.receptionId,
    visit: {
      id: visit.id,
      visitTime: toMinute(visit.startTime),
      serviceScore: customer.serviceScore,
      cusStatus: 30 + Math.min(visit.ordinal, 5),
      majorSaleUser: {
        id: visit.userId,
        name: world.people.find(visit.userId)?.name ?? '',
        avatar: world.people.find(visit.userId)?.avatar,
      },
    },
    customer: {
      id: customer.aivoiceId,
      name: customer.name,
      phone: phoneFor(customer, user),
      avatar: faceOf(customer),
      gender: customer.gender,
      intentLevelAi: customer.aiIntentLevel,
    },
  } satisfies VisitWithCustomer
}
