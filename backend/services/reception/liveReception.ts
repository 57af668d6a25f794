/*
 * Gives the live view of a reception: its sound in pieces, and the records, summary, reminders and
 * risks drawn from them. Most reading routes go through `asked`, which finds the visit, checks
 * access and notes the time of asking; the results then use finished pieces, provided `analysed`
 * lets them show. Reanalysis calls `redo` with a key, and readers ask `isBusy` about a key to
 * report status 1 while work is under way. Feedback and the chosen template are kept on the
 * reception object itself.
 */
import type { RealTimeSummary, VisitAudioFragment } from '@/api/realTimeApi'
import type { VirtualVisitDetail } from '@/api/virtualVisit'
import { join } from 'node:path'
import { serveFile } from '#backend/server/files'
import { faceOf, phoneFor } from '#backend/records/customerRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import { isWatched } from '#backend/world/alertRules'
import type { Piece, Reception } from '#backend/world/receptions'
import type { Scene } from '#backend/world/scenes'
import { byteAt } from '#backend/world/talks'
import { stamp } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'

/** What a manager follows from his desk while somebody is received. */

function allowed({ world, user }: Call, visit: Visit | undefined): Reception {
  // A missing visit has to be refused first, because the access check reads its owner and estate.
  if (!visit) refuse('404', '接待不存在或已删除')
  if (visit.userId !== user.id && !world.people.manages(user, visit.estateId))
    refuse('403', '暂无权限查看该接待')
  return world.receptions.of(visit)
}
/**
 * Routes carry the visit id in the path, the query or the body, and the first one present wins.
 */
const asked = (call: Call) => {
  const reception = allowed(
    call,
    call.world.visits.find(call.params.visitId ?? call.query.visitId ?? call.body?.visitId),
  )
  // Set only after access is granted, so refused requests don't count as somebody following the
  // reception.
  reception.lastAsked = Date.now()
  return reception
}
/**
 * Looks the visit up by the badge's reception id instead of the visit id, with the same access
 * check but without touching `lastAsked`.
 */
const byBadge = (call: Call, id: unknown) => allowed(call, call.world.visits.byReception(id))

/**
 * Results are held back in one case only: the reception is still running, nobody has started the
 * analysis, and no rule watches it.
 */
const analysed = (call: Call, reception: Reception) =>
  reception.isStarted || !call.world.receptions.isRunning(reception) || isWatched(reception)
/**
 * Status 2 marks a finished piece. Scenes of other pieces must not leak into results, as their
 * analysis isn't due yet.
 */
const done = ({ world }: Call, reception: Reception) =>
  world.receptions.pieces(reception).filter(({ status }) => status === 2)

const moment = ({ startTime, endTime, id }: Piece) => ({ startTime, endTime, fileId: id })
/**
 * True while the named work is being redone, or for 20 seconds after a piece arrives in a running
 * reception: a piece 12 seconds old still counts, one of 20 seconds doesn't.
 */
const recently = (call: Call, reception: Reception, what: string, time: number) =>
  call.world.receptions.isBusy(reception, what) ||
  (call.world.receptions.isRunning(reception) && Date.now() - time < 20_000)

/** The newest piece that raised it decides what is said, all of them can be heard. */
function reminder(call: Call, tag: 20 | 30) {
  const reception = asked(call)
  const raised = done(call, reception).filter(({ scene }) => scene.tags.includes(tag))
  // Pieces run from oldest to newest, so the last one is the most recent.
  const newest = raised.at(-1)
  if (!newest || !analysed(call, reception)) return undefined
  // The tag as text is the work's key; for 20 it is the same '20' that the forcing reanalysis
  // passes to `redo`.
  const isBusy = recently(call, reception, String(tag), newest.arrived)
  return {
    text: newest.scene.alerts[tag]!.replaceAll('**', ''),
    status: isBusy ? 1 : 2,
    moments: raised.map(moment),
    updateTime: stamp(newest.arrived),
  }
}

/**
 * Unlike the reminders, this answers with an empty result of status 0 when there is nothing to
 * show, so the caller gets the same fields each time.
 */
function riskInfo(call: Call) {
  const reception = asked(call)
  const raised = done(call, reception).filter(({ scene }) => scene.tags.length > 0)
  const newest = raised.at(-1)
  if (!newest || !analysed(call, reception))
    return { status: 0, riskSummary: '', riskTimeRange: [], updateTime: '' }
  // Counts alerts, not pieces: a piece with one alert followed by a piece with two gives three
  // numbered texts, newest piece first, but two time ranges.
  const texts = raised.flatMap(({ scene }) => Object.values(scene.alerts)).reverse()
  return {
    status: recently(call, reception, 'risk', newest.arrived) ? 1 : 2,
    riskSummary: `**当前风险 ${texts.length} 项**，最近一次在${newest.scene.theme}时。\n\n${texts
      .map((text, index) => `${index + 1}. ${text}`)
      .join('\n')}`,
    riskTimeRange: raised.map(moment),
    updateTime: stamp(newest.arrived),
  }
}

/**
 * Template 410012 records needs in place of summaries, with a set sentence when a piece brought
 * none. A piece without a summary stays blank under either template.
 */
const noted = ({ need, summary }: Scene, templateId: string) =>
  templateId === '410012' && summary ? need || '本段没有新的需求。' : summary

function record(call: Call) {
  const reception = asked(call)
  if (!analysed(call, reception)) return []
  const { templateId, feedback } = reception
  // Feedback is appended, so the last entry by this user for the piece counts. Negative accuracies
  // are passed over, and 0 is a valid judgement that survives the `??` below.
  const judged = (id: string) =>
    feedback.findLast(one => one.fragmentId === id && one.userId === call.user.id && one.accuracy >= 0)
      ?.accuracy
  const isNew = call.world.receptions.isBusy(reception, 'template')
  // The assertion holds as long as `templateId` names a known template; the route that changes it
  // checks this first.
  const template = call.world.templates.find(({ id }) => id === templateId)!
  return [
    {
      templateId,
      templateName: template.templateName,
      templateType: template.level2Type,
      // Newest first: the record card shows the first three.
      infos: call.world.receptions
        .pieces(reception)
        .toReversed()
        .map(piece => {
          // While the template is being applied anew, all pieces report status 1, which also
          // blanks their tags, theme and summary below.
          const status = isNew ? 1 : piece.status
          return {
            fileId: piece.id,
            fragmentId: piece.id,
            startTime: piece.startTime,
            endTime: piece.endTime,
            status,
            tagValue: status === 2 ? piece.scene.tags : [],
            theme: status === 2 ? piece.scene.theme : '',
            summary: status === 2 ? noted(piece.scene, templateId) : '',
            feedbackAccuracy: judged(piece.id) ?? '',
          }
        }),
    },
  ]
}

function summary(call: Call): RealTimeSummary | undefined {
  const reception = asked(call)
  if (!analysed(call, reception)) return undefined
  const told = done(call, reception)
  const newest = told.at(-1)
  // Scenes without a need are dropped, so that no empty bullets appear in the list.
  const needs = told.map(({ scene }) => scene.need).filter(Boolean)
  // Before the first finished piece, status 1 and empty texts tell the app to wait. After that the
  // Markdown has three parts: the newest topic, the needs so far, and the topics in order.
  return {
    templateId: '410011',
    templateName: '实时接待总结',
    status: newest ? 2 : 1,
    summary: newest
      ? [
          `${call.world.receptions.isRunning(reception) ? '正在谈' : '最后谈到'}**${newest.scene.theme}**：${newest.scene.summary}`,
          `**客户的需求和顾虑**\n\n${needs.map(need => `- ${need}`).join('\n')}`,
          `**已经谈过**\n\n${told.map(({ scene }, index) => `${index + 1}. ${scene.theme}`).join('\n')}`,
        ].join('\n\n')
      : '',
    updateTime: newest ? stamp(newest.arrived) : '',
  }
}

export default defineService({
  'GET /ai-voice/app/virtually/visit/virtually-visit-detail': (call): VirtualVisitDetail => {
    const { world, user, query } = call
    const unmatched = world.virtualVisits.find(query.id)
    // A badge reception not yet matched to a visit has no customer to show, so only its state is
    // given: 10 while running, 20 once over.
    if (unmatched && !unmatched.id) return { serviceStatus: unmatched.state === 'IN_SERVICE' ? 10 : 20 }
    const { visit } = byBadge(call, unmatched?.receptionId)
    const customer = world.customers.find(visit.vorId)!
    const person = world.people.find(visit.userId)
    return {
      serviceStatus: visit.state === 'IN_SERVICE' ? 10 : 20,
      customer: {
        id: customer.aivoiceId,
        name: customer.name,
        phone: phoneFor(customer, user),
        avatar: faceOf(customer),
        cusStatus: Math.min(visit.ordinal, 5),
        hasDeal: customer.dealStatus,
      },
      visit: {
        id: visit.id,
        visitTime: visit.startTime,
        hasVideo: false,
        majorSaleUser: { id: visit.userId, name: person?.name ?? '', phone: person?.phone ?? '' },
      },
    }
  },

  'GET /vorane-audio/app/real/time/fragments': call => {
    const reception = asked(call)
    // The badge is looked up as the user holds it now, and may be missing, which leaves the serial
    // number empty.
    const badge = call.world.devices.ofUser(reception.visit.userId)
    return call.world.receptions
      .pieces(reception)
      .map(({ id, scene, startTime, endTime }): VisitAudioFragment => ({
        fileId: { id, url: `${call.origin}/local-backend/piece/${scene.talk}-${scene.from}-${scene.to}.mp3` },
        startTime,
        endTime,
        duration: scene.to - scene.from,
        deviceName: '智能工牌',
        sn: badge?.sn ?? '',
      }))
  },
  'GET /local-backend/piece/:name': ({ params, request }) => {
    // Reads back the name built for fragments: 'abc-60000-120000.mp3' gives talk 'abc', from 60000
    // and to 120000. The pattern admits lower-case letters and hyphens alone in the talk, which
    // becomes part of a file path.
    const [, talk, from, to] = /^([a-z-]+)-(\d+)-(\d+)\.mp3$/.exec(params.name) ?? []
    if (!talk) return new Response('没有这段录音', { status: 404 })
    // Pieces aren't stored as files. The times in the name are turned into byte positions, and
    // that stretch of the whole talk is served.
    return serveFile(join(import.meta.dirname, '../../assets/sounds', `${talk}.mp3`), params.name, request, {
      from: byteAt(Number(from)),
      to: byteAt(Number(to)),
    })
  },

  'GET /vorane-audio/app/real/time/fragment-summary': record,
  'GET /vorane-audio/app/real/time/summary': summary,
  'GET /vorane-audio/app/real/time/forcing': call => {
    // The text and moments are repeated under the names this route's caller reads; the missing
    // reminder does the same with its own.
    const found = reminder(call, 20)
    return found && { ...found, forcingSummary: found.text, forcingTimeRange: found.moments }
  },
  'GET /vorane-audio/app/real/time/missing': call => {
    const found = reminder(call, 30)
    return found && { ...found, missingSummary: found.text, missingTimeRange: found.moments }
  },
  'GET /vorane-audio/app/real/time/analysis/risk/:visitId': riskInfo,

  'POST /vorane-audio/app/real/time/analysis/start': call => {
    const reception = byBadge(call, call.body.virtuallyId)
    // Lifts the hold in `analysed` for a reception that no rule watches; `redo` then uses the key
    // that `record` checks.
    reception.isStarted = true
    call.world.receptions.redo(reception, 'template')
  },
  'POST /vorane-audio/app/real/time/reanalysis/forcing': call =>
    call.world.receptions.redo(asked(call), '20'),
  'POST /vorane-audio/app/real/time/reanalysis/risk/:visitId': call =>
    call.world.receptions.redo(asked(call), 'risk'),
  'POST /vorane-audio/app/real/time/reanalysis/template': call => {
    const reception = byBadge(call, call.body.bizId)
    const template = call.world.templates.find(({ id }) => id === String(call.body.templateId))
    // The optional chaining makes an unknown id fail this same check, so the template is certain
    // to exist below.
    if (template?.level2Type !== 'real-file-summary') refuse('400', '该模板不能用于实时记录')
    reception.templateId = template.id
    call.world.receptions.redo(reception, 'template')
  },
  'POST /vorane-audio/app/real/time/reanalysis/summarize/fragment/template': call => {
    const found = call.world.receptions.findPiece(call.body.fragmentId) ?? refuse('404', '录音片段不存在')
    // A fragment id alone proves no right to it, so access is checked through the visit of the
    // reception it belongs to.
    call.world.receptions.redo(allowed(call, found.reception.visit), `piece${found.index}`)
  },

  'POST /vorane-audio/real/time/feedback': call => {
    const { visitId, logicFragmentId, accuracy, errorReason = '' } = call.body
    // Access is checked before anything is pushed. Earlier feedback stays, and `record` picks the
    // latest.
    allowed(call, call.world.visits.find(visitId)).feedback.push({
      userId: call.user.id,
      fragmentId: String(logicFragmentId ?? ''),
      accuracy: Number(accuracy),
      errorReason: String(errorReason),
    })
  },
  'POST /vorane-audio/real/time/feedback-list': call =>
    allowed(call, call.world.visits.find(call.body.visitId)).feedback.filter(
      ({ userId }) => userId === call.user.id,
    ),
})
