/*
 * Serves the pages of the weekly report. Each route turns the report id into a scope, which is a
 * project, a period and a list of consultants, and measures it for first visits, repeat visits or
 * both. The measures are functions of a scope, so the same one can run on this week, on the week
 * before and on a single consultant. Coverage counts all visits, while speech and needs rates rest
 * on analysed recordings.
 */
import { mean, percent, round } from '#backend/records/board/figures'
import { previousOf, visitsIn, type Scope, type VisitRow } from '#backend/records/board/scope'
import { executionRows, itemRates, speechRows } from '#backend/records/board/speech'
import { type Call, defineService, paged } from '#backend/server/service'
import type { SpeechItem } from '#backend/world/speechItems'
import {
  customerOf,
  isBound,
  newestFirst,
  openWork,
  pointsOf,
  reportOf,
  stageOf,
  targets,
  userOf,
} from './reports'

/**
 * The id fixes both project and period. "9212341" is project 1234, one week back: from 13 days ago
 * up to and including 7 days ago.
 */
const week = ({ query }: Call) => reportOf(query.reportId ?? '')
const isFirst = ({ visit }: VisitRow) => visit.ordinal === 1
const isRepeat = (row: VisitRow) => !isFirst(row)
/**
 * Visits without an analysed recording do not appear here, so they do not pull the rates down.
 */
const analysed = (scope: Scope, test: (row: VisitRow) => boolean) => speechRows(scope).filter(test)

/** A rate with its change against the week before. */
function trend(scope: Scope, measure: (scope: Scope) => number) {
  const rate = measure(scope)
  const previous = previousOf(scope)
  // The change is sent as a size and a direction: 42 after 45 gives an upRate of 3 with ifUp
  // false. Without an earlier period the change is 0, which counts as up.
  const change = previous ? round(rate - measure(previous)) : 0
  return { rate, upRate: Math.abs(change), ifUp: change >= 0 }
}
/**
 * Fixes the items and the kind of visit and leaves the scope open, so that trend can apply the
 * same measure to two periods.
 */
const execution = (items: SpeechItem[], test: (row: VisitRow) => boolean) => (scope: Scope) =>
  mean(executionRows(analysed(scope, test), items))

/** The consultants who have such a reception, each with a scope of their own. */
const staffOf = (scope: Scope, test: (row: VisitRow) => boolean) =>
  scope.userIds
    .map(userId => ({ user: userOf(userId), own: { ...scope, userIds: [userId] } }))
    .filter(({ own }) => analysed(own, test).length)
/**
 * Who is listed depends on this period alone; a consultant whose analysed visits all lie in the
 * week before is left out.
 */
const ranking = (scope: Scope, items: SpeechItem[], test: (row: VisitRow) => boolean) =>
  staffOf(scope, test).map(({ user, own }) => ({ user, ...trend(own, execution(items, test)) }))

function visitPage(call: Call, test: (row: VisitRow) => boolean) {
  // Both lists built on this hold visits without a recording; the test narrows them further, for
  // example to special ones.
  const rows = newestFirst(week(call)).filter(row => !isBound(row) && test(row))
  const toRow = (row: VisitRow) => {
    const { id, startTime: visitTime, special: visitSpecial, specialReason } = row.visit
    return {
      visit: { id, visitTime, visitSpecial, specialReason },
      customer: { ...customerOf(row), cusStatus: stageOf(row) },
    }
  }
  return paged(rows.map(toRow), call.query)
}

function coverage(scope: Scope, test: (row: VisitRow) => boolean) {
  // Takes the period as a parameter because trend counts the week before with it too.
  const counts = (period: Scope) => {
    const rows = visitsIn(period).filter(test)
    return { all: rows.length, bound: rows.filter(isBound).length }
  }
  // The result joins the counts of this period with its rate and trend, so callers get all, bound,
  // rate, upRate and ifUp from one call.
  return { ...counts(scope), ...trend(scope, period => percent(counts(period).bound, counts(period).all)) }
}

/** The four weakest or strongest points, each with the consultants' rates. */
function extremes(scope: Scope, items: SpeechItem[], test: (row: VisitRow) => boolean, order: string) {
  // The order decides which end of the list the first four come from, and a study task is flagged
  // for the weakest alone. For each consultant the items are narrowed to the one point, so the
  // mean covers that point and not the whole category. With fewer than four points, all are
  // returned.
  return itemRates(analysed(scope, test), items, order)
    .slice(0, 4)
    .map(point => ({
      ...point,
      ifRed: point.rate < targets.speech,
      hasStudyTask: order === 'worst',
      staff: staffOf(scope, test).map(({ user, own }) => ({
        user,
        rate: execution(
          items.filter(item => item.id === point.speechId),
          test,
        )(own),
      })),
    }))
}
/**
 * Replaces the neutral staff list with the field names that the speech pages expect.
 */
const speechPoints = (points: ReturnType<typeof extremes>) =>
  points.map(({ staff, ...point }) => ({
    ...point,
    speechInfos: staff.map(({ user, rate }) => ({ user, speechRate: rate })),
  }))
/**
 * First visits alone are rated, weakest item first, so the first entry can be used as the lowest.
 */
const percentItems = (call: Call, category: number) =>
  itemRates(analysed(week(call), isFirst), pointsOf(category), 'worst').map(({ rate, ...point }) => ({
    ...point,
    speechRate: rate,
  }))

export default defineService({
  'GET /ai-voice/out/visit-cus-page': call => {
    const rows = visitsIn(week(call))
    // Visits with a recording are taken as the remainder, so the two counts add up to all visits.
    // The special ones are a part of the unbound count, not an addition to it.
    const unbound = rows.filter(row => !isBound(row))
    return {
      allVisitCount: rows.length,
      bindAudioCount: rows.length - unbound.length,
      unbindAudioCount: unbound.length,
      unbindAudioCountIsSpecial: unbound.filter(row => row.visit.special).length,
    }
  },
  'GET /ai-voice/out/visit-special-cus-page': call => visitPage(call, row => row.visit.special === 1),
  'GET /ai-voice/out/visit-unbind-audio-page': call => visitPage(call, () => true),
  'GET /ai-voice/out/visit-bind-audio-page': call => {
    // The order of the tests has to match the names on the left, since the results are told apart
    // by position.
    const [first, two] = [isFirst, isRepeat].map(test => coverage(week(call), test))
    return {
      firstVisitCount: first.all,
      firstBindAudioVisitCount: first.bound,
      firstUnbindAudioVisitCount: first.all - first.bound,
      firstAudioCoverRate: first.rate,
      ifFirstRed: first.rate < targets.coverage,
      firstIfUp: first.ifUp,
      firstAudioCoverUpRate: first.upRate,
      twoVisitCount: two.all,
      twoBindAudioVisitCount: two.bound,
      twoAudioCoverRate: two.rate,
      ifTwoRed: two.rate < targets.coverage,
      twoIfUp: two.ifUp,
      twoAudioCoverUpRate: two.upRate,
    }
  },
  'GET /ai-voice/out/mange-sale': call => openWork(week(call)),

  'GET /ai-voice/out/first-visit-speech-one-page': call => {
    const scope = week(call)
    const { rate, upRate, ifUp } = trend(scope, execution(pointsOf(1), isFirst))
    // The count covers first visits with any recording, while the rate rests on the analysed ones,
    // so the two can have different bases.
    return {
      firstBindAudioVisitCount: coverage(scope, isFirst).bound,
      speechRate: rate,
      speechUpRate: upRate,
      ifUp,
      ifRed: rate < targets.speech,
      rateInfos: ranking(scope, pointsOf(1), isFirst),
    }
  },
  'GET /ai-voice/out/first-visit-speech-two-page': call => {
    const speechInfos = percentItems(call, 1)
    // The optional access leaves the name undefined when there are no items to rate.
    return { lowSpeechName: speechInfos[0]?.speechName, speechInfos }
  },
  'GET /ai-voice/out/first-visit-speech-three-page': call => {
    const speechInfos = speechPoints(extremes(week(call), pointsOf(1), isFirst, 'worst'))
    // The same list is sent under both names.
    return { lowSpeechInfos: speechInfos, speechInfos }
  },
  'GET /ai-voice/out/two-visit-speech-page': call => {
    // Repeat visits are shown by their strongest points, unlike the first visits above, which are
    // shown by their weakest.
    const speechInfos = speechPoints(extremes(week(call), pointsOf(1), isRepeat, 'best'))
    return {
      nbSpeechInfos: speechInfos,
      speechInfos,
      bindAudioTwoVisitCount: coverage(week(call), isRepeat).bound,
    }
  },

  'GET /ai-voice/out/first-visit-demand-one-page': call => {
    const scope = week(call)
    // The second test accepts everything, so its figures cover first and repeat visits together
    // and are not the counterpart of the first.
    const [first, all] = [isFirst, () => true].map(test => ({
      ...trend(scope, execution(pointsOf(2), test)),
      details: ranking(scope, pointsOf(2), test).map(({ user, rate, upRate, ifUp }) => ({
        user,
        demandRate: rate,
        ifUpOrDownRate: upRate,
        ifUp,
      })),
    }))
    // The names firstDemandRate and cusDemandRate carry the change against the week before; the
    // rates themselves are in the Average fields.
    return {
      firstAverageDemandRate: first.rate,
      firstDemandRate: first.upRate,
      firstIfUp: first.ifUp,
      ifFirstRed: first.rate < targets.demand,
      firstDemandInfoDetails: first.details,
      cusAverageDemandRate: all.rate,
      cusDemandRate: all.upRate,
      cusIfUp: all.ifUp,
      cusDemandInfoDetails: all.details,
    }
  },
  'GET /ai-voice/out/first-visit-demand-two-page': call => percentItems(call, 2),
  'GET /ai-voice/out/first-visit-demand-three-page': call => {
    // The point's own rate becomes speechRate and each consultant's becomes demandRate, so the two
    // stay apart although both are called rate in the source.
    const demandInfos = extremes(week(call), pointsOf(2), isFirst, 'worst').map(
      ({ staff, rate, ...point }) => ({
        ...point,
        speechRate: rate,
        demandInfos: staff.map(({ user, rate: demandRate }) => ({ user, demandRate })),
      }),
    )
    return { lowDemandInfos: demandInfos, demandInfos }
  },
})
