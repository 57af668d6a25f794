/** The consultant's side of a visit: confirming, binding the badge's recording, completing. */
import { escape, page, htmlResponse } from '#backend/assets/webPages'
import type { RecordingGroup } from '@/qvapp-vrz/util/api/visitRecords'
import { startReception } from '#backend/records/desk/visitForm'
import { newestFirst, requireDeskVisit, visitListItem } from '#backend/records/desk/visits'
import { push } from '#backend/server/news'
import { type Call, defineService, refuse } from '#backend/server/service'
import { devices } from '#backend/world/devices'
import { estateOfModule } from '#backend/world/organisation'
import { people } from '#backend/world/people'
import { type Recording, recordings } from '#backend/world/recordings'
import { type DeskVisit, deskVisits } from '#backend/world/sales/deskVisits'
import { day, stamp } from '#backend/world/time'
import { virtualVisits } from '#backend/world/virtualVisits'

const own = ({ session, user }: Call) =>
  deskVisits.ofEstate(session.estateId).filter(one => one.consultantId === user.id)
/**
 * Status 2 is a reception in progress, the same test that the complete route makes before it ends
 * one.
 */
const running = (call: Call) => own(call).filter(one => deskVisits.statusOf(one) === 2)
/**
 * A record whose reception has not begun has no visit yet and yields an empty list.
 */
const recordingsOf = ({ visit }: DeskVisit) => (visit ? recordings.ofVisit(visit.id) : [])
const recordRow = ({ id, startTime, endTime, name }: Recording) => ({
  recordId: id,
  recordDate: startTime,
  recordEndDate: endTime,
  filePath: name,
})
/**
 * Serves both record-list routes, which differ only in where the visit's id comes from.
 */
const boundRecordings = (call: Call, visitId: unknown) =>
  recordingsOf(requireDeskVisit(call, visitId)).map(recordRow)
const remind = ({ user }: Call, text: string) => void push(user.id, {}, '工牌提醒', text)

/**
 * The id is read from visitId in the body, so a route that uses this check must receive it under
 * that name.
 */
function requireOwn(call: Call) {
  const record = requireDeskVisit(call, call.body.visitId)
  return record.consultantId === call.user.id ? record : refuse('403', '该接访单不属于你')
}

/** A bound badge delivers its recording; without one the visit stays silent. */
function complete(record: DeskVisit) {
  // The assertion relies on the callers: one checks for status 2 first, the other passes only
  // running records.
  const visit = record.visit!
  // Recordings already bound take precedence over a badge name, so such a visit is closed as DONE
  // at once. With neither, it ends as NO_AUDIO, and a reason noted earlier is kept before NO_OPEN
  // is used.
  if (visit.recordingIds.length) Object.assign(visit, { endTime: stamp(), state: 'DONE' })
  else if (record.recordName) virtualVisits.end(visit)
  else
    Object.assign(visit, {
      endTime: stamp(),
      state: 'NO_AUDIO',
      noAudioReason: visit.noAudioReason || 'NO_OPEN',
    })
}

export default defineService({
  'POST /vazaviv-crm/crm/visit/v1/sale/reception': call => {
    const record = requireOwn(call)
    // Status 1 starts the reception. Status 2 falls through, so a repeated confirmation returns
    // the same item without starting again. Of the rest, 0 means that the desk has not submitted
    // the record, and others that it is over.
    const status = deskVisits.statusOf(record)
    if (status === 1) startReception(record)
    else if (status !== 2) refuse('400', status ? '接待已完成' : '前台尚未提交该接访单')
    return visitListItem(record)
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/visit/complete': call => {
    const record = requireOwn(call)
    if (deskVisits.statusOf(record) !== 2) refuse('400', '该接访单不在接待中')
    complete(record)
    // Asked after completing, because before that this record would itself be found among the
    // running ones. With two running visits that both have a badge name, finishing the first
    // answers false and finishing the second answers true.
    return { uploadVoice: !!record.recordName && !running(call).some(one => one.recordName) }
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/visit/batch-complete': call =>
    running(call).forEach(complete),

  'POST /voice/bindRecord': call => {
    const record = requireDeskVisit(call, call.body.receptionId)
    // The first mark in the list wins, then the serial number of the consultant's device. An
    // earlier name is overwritten here, whereas the sync route fills it in only when there is
    // none.
    record.recordName = call.body.recordReceiveMarkList?.[0] ?? devices.ofUser(record.consultantId)?.sn
  },
  'POST /vazaviv-crm/crm/customer-center/app/v1/sync-record-status': call =>
    void (requireOwn(call).recordName ??= call.body.recordName),
  'POST /voice/getVisitRecordList': call => boundRecordings(call, call.body.receptionId),
  'GET /vazaviv-crm/crm/customer-center/app/v1/visit/record-list': call =>
    boundRecordings(call, call.query.visitId),
  'POST /voice/getConsultantWordCard': ({ user }) => {
    // No device answers false, false and an empty name; a device that is offline differs only in
    // workCard. The file name is the serial number plus the digits of the current time.
    const device = devices.ofUser(user.id)
    return {
      workCard: !!device,
      isCardWifi: !!device?.online,
      voiceName: device?.online ? `${device.sn}_${stamp().replace(/\D/g, '')}.mp3` : '',
    }
  },
  'POST /vazaviv-crm/crm/visit/send-open-voice-card-failed-msg': call =>
    remind(call, '工牌未联网，本次接待的录音没有绑定'),
  'POST /vazaviv-crm/crm/visit/send-upload-voice-record-msg': call =>
    remind(call, `工牌中有 ${call.body.uploadRecordCount} 条录音未上传，请连接 Wi-Fi`),

  'GET /vazaviv-crm/crm/customer-center/app/v1/visit/visit-time': call => {
    // Start times are compared with this limit as text, which works because stamp writes both in a
    // form that sorts by time.
    const since = stamp(Date.now() - 3 * day)
    // Lists finished visits of the last three days that have neither a recording nor a badge name,
    // so the consultant can match recordings to them by hand.
    const visitList = own(call)
      .filter(
        ({ visit, recordName }) =>
          visit?.endTime && visit.startTime > since && !visit.recordingIds.length && !recordName,
      )
      .map(({ id, name, phone, visit }) => ({
        visitId: id,
        cusName: name,
        phone,
        visitStartDate: visit!.startTime,
        visitEndDate: visit!.endTime,
      }))
    return { visitList }
  },
  'POST /voice/getCrmNotRecordList': ({ body, session, user }) => {
    // Only the caller's own recordings that no visit has claimed are on offer.
    const mine = recordings
      .ofEstate(session.estateId)
      .filter(one => one.kind === 'visit' && one.userId === user.id && !one.visitId)
    // A recording fits when the two spans overlap: one from 10:00 to 10:30 fits a visit from 10:20
    // to 11:00, but not one that starts at 10:30. An open end counts as now. The same recording
    // may appear in several groups, and groups without a match are dropped.
    return ((body.visitList ?? []) as RecordingGroup[])
      .map(group => ({
        ...group,
        recordList: mine
          .filter(
            one => one.startTime < (group.visitEndDate || stamp()) && one.endTime > group.visitStartDate!,
          )
          .map(recordRow),
      }))
      .filter(group => group.recordList.length)
  },
  'POST /voice/bindingRecordList': ({ body, session }) => {
    // A group that fails is reported here and does not stop the others from being bound.
    const errorList = []
    for (const group of body.visitBandVoiceList ?? []) {
      const visit = deskVisits.find(session.estateId, group.visitId)?.visit
      const chosen = (group.recordList as { recordId: string }[]).map(one => recordings.find(one.recordId))
      // A group is bound as a whole or not at all: one unknown or already bound recording rejects
      // it. The test runs anew for each group, after the earlier ones have been bound.
      if (visit && chosen.every(one => one && !one.visitId)) {
        // Must be read before the loop, as it is put back once all recordings are bound.
        const { endTime } = visit
        for (const recording of chosen) virtualVisits.bindRecording(recording!, visit)
        // A reception that still runs goes on.
        visit.endTime = endTime
      } else errorList.push({ customerList: group.customerList, registrationDate: group.visitStartDate })
    }
    return { errorList }
  },

  // The recording service's own page: 1 a consultant's recordings, 2 the project's, 3 a single one.
  'GET /voice/getVoiceUrl': ({ query }) => {
    // An unknown project leads to the page with 暂无录音 and not to an error.
    const estate = estateOfModule(query.thirdProjectId)
    const isShown = (one: DeskVisit) =>
      query.type === '3'
        ? one.visit!.recordingIds.includes(query.recordId)
        : query.type === '2' || one.consultantId === people.byPhone(query.phone)?.id
    // The test for recordings has to come first, since isShown takes the visit for granted.
    const recorded = estate
      ? deskVisits.ofEstate(estate.id).filter(one => one.visit?.recordingIds.length && isShown(one))
      : []
    // Sorting precedes the cut, so the twenty cards are the latest ones.
    const cards = newestFirst(recorded)
      .slice(0, 20)
      .map(one => {
        // The card shows the start and length of the first recording only. Minutes are rounded up,
        // so 61,000 ms reads as 2.
        const [{ startTime, duration }] = recordingsOf(one)
        // The name goes into the markup as text, so it is escaped first.
        const consultant = escape(people.find(one.consultantId)?.name ?? '')
        return `<section><h2 style="margin-top:0">${consultant}的接待录音</h2>${startTime} · ${Math.ceil(duration / 60_000)} 分钟</section>`
      })
    // The message tells the surrounding page that loading is done, and it is sent with or without
    // cards.
    const body = `${cards.join('') || '<section>暂无录音</section>'}<script>parent.postMessage('{"action":"ready"}','*')</script>`
    return htmlResponse(page('AI接访助手', body))
  },
})
