/** The speech models' rates and scores by visit stage, team, dimension and consultant. */
import { byTeam, mean, ranked, staffMeans, type Valued } from '#backend/records/board/figures'
import { ordinalOf } from '#backend/records/board/rows'
import { configOf, namedScopeOf, ofStaff, scopeOf, type Scope } from '#backend/records/board/scope'
import {
  communicationRows,
  executionRows,
  modelItems,
  speechRows,
  type SpeechRow,
} from '#backend/records/board/speech'
import { habits } from '#backend/records/scoreRecords'
import { defineService, type Call } from '#backend/server/service'
import { world } from '#backend/world'
import type { Visit } from '#backend/world/visits'

/**
 * The order matters: 'all' has to come first, because the communication figures drop it with
 * slice(1).
 */
const stages = ['all', 'first', 'second', 'third_more']
/**
 * null says that there was nothing to measure, which a rate of 0 would not.
 */
const rateOf = (rows: Valued[]) => (rows.length ? mean(rows) : null)
/**
 * A request without a visitType counts as 'all' and keeps every row.
 */
const ofStage = <T extends { visit: Visit }>(rows: T[], stage = 'all') =>
  rows.filter(({ visit }) => stage === 'all' || ordinalOf(visit) === stage)

/** The request's analysed visits, of the given consultants only when there are any. */
function read(call: Call, userIds: unknown[] = []) {
  const whole = scopeOf(call)
  // Ids may arrive as numbers, so they are turned into strings before the scope is narrowed.
  const chosenIds = userIds.map(String)
  const scope = chosenIds.length ? ofStaff(whole, chosenIds) : whole
  const all = speechRows(scope, configOf(call))
  // all keeps every stage for the callers that split by stage themselves; chosen holds only the
  // stage that the request names.
  return { scope, all, chosen: ofStage(all, call.body.visitType) }
}

/**
 * The items of the requested model, narrowed to one dimension when the request names it; an item's
 * group is its dimension.
 */
const itemsOf = ({ body }: Call) =>
  modelItems(body.modelId, body.showDimension).filter(
    item => !body.dimensionId || item.group === body.dimensionId,
  )
const teamRates = (scope: Scope, all: Valued[]) =>
  byTeam(scope, all).map(({ team, rows }) => ({ ...team, rate: rateOf(rows) }))
const staffRates = (scope: Scope, rows: Valued[], order?: string) =>
  staffMeans(scope, rows, order).map(({ value, ...staff }) => ({ ...staff, rate: value }))

function byStage(call: Call) {
  // Starts from all and not chosen: with the rows of one stage only, the other stages would come
  // out as null.
  const rows = executionRows(read(call).all, itemsOf(call))
  return stages.map(visitType => ({ visitType, rate: rateOf(ofStage(rows, visitType)) }))
}
function teams(call: Call) {
  const { scope, chosen } = read(call)
  return teamRates(scope, executionRows(chosen, itemsOf(call)))
}
function staff(call: Call) {
  const { scope, chosen } = read(call)
  // Without a speechId every item of the model counts; with one, the rates are for that single
  // item.
  const items = itemsOf(call).filter(({ id }) => !call.body.speechId || id === String(call.body.speechId))
  return staffRates(scope, executionRows(chosen, items))
}

/** For each stage the rates of the model's dimensions, or of the sales talks of one dimension. */
const radar = (level: 'dimension' | 'speech') => (call: Call) => {
  // A single userId is wrapped in a list because read takes several; an empty list means the whole
  // scope.
  const { all } = read(call, call.body.userId ? [call.body.userId] : [])
  // ranked groups the items by the given key and returns that key as name. For dimensions the key
  // is the group, which serves as both id and name; for sales talks it is the item's id, so the
  // readable name comes from the group's first item.
  const axes = ranked(itemsOf(call), item => (level === 'speech' ? item.id : item.group)).map(
    ({ name, rows: items }) => ({
      axis: { [`${level}Id`]: name, [`${level}Name`]: level === 'speech' ? items[0].name : name },
      rows: executionRows(all, items),
    }),
  )
  // The rows of each axis are worked out once above and only split here. An entry reads {
  // dimensionId, dimensionName, rate } or { speechId, speechName, rate }; one with a rate of 0 in
  // 'second' is missing there but still listed under 'all'.
  return stages.map(visitType => ({
    visitType,
    // What nobody has said in a stage is not in its list.
    [`${level}List`]: axes
      .map(({ axis, rows }) => ({ ...axis, rate: mean(ofStage(rows, visitType)) }))
      .filter(({ rate }) => rate || visitType === 'all'),
  }))
}

/** The consultants' rates for one selling point or need. */
function staffOfItem(call: Call) {
  // This does not go through read: the scope comes from namedScopeOf, and speechRows gets no
  // config.
  const [scope, { visitType, speechId, sort }] = [namedScopeOf(call), call.body]
  // The item is looked up among all speech items, not those of a model; an unknown id leaves the
  // list empty.
  const items = world.speechItems.all.filter(({ id }) => id === String(speechId))
  return staffRates(scope, executionRows(ofStage<SpeechRow>(speechRows(scope), visitType), items), sort)
}

export default defineService({
  'POST /quantum/speech/sale/type/stat': byStage,
  'POST /quantum/speech/sale/team/stat': teams,
  'POST /quantum/speech/sale/dimension/stat': radar('dimension'),
  'POST /quantum/speech/sale/speech/stat': radar('speech'),
  'POST /quantum/speech/sale/analysis/user/stat': staff,
  'POST /quantum/speech/sale/user/stat': staffOfItem,
  'POST /quantum/demand/type/stat': byStage,
  'POST /quantum/demand/team/stat': teams,
  'POST /quantum/demand/dimension/stat': radar('dimension'),
  'POST /quantum/demand/speech/stat': radar('speech'),
  'POST /quantum/demand/analysis/user/stat': staff,
  'POST /quantum/demand/user/stat': staffOfItem,

  'POST /quantum/communication/visit-status/stat': call => {
    const rows = communicationRows(read(call).all)
    // The three real stages only, without the total that byStage puts first.
    return stages.slice(1).map(visitType => ({ visitType, rate: rateOf(ofStage(rows, visitType)) }))
  },
  'POST /quantum/communication/team/stat': call => {
    const { scope, chosen } = read(call)
    return teamRates(scope, communicationRows(chosen))
  },
  'POST /quantum/communication/user/stat': call => {
    const { userIds, dimensionKey } = call.body
    const { scope, chosen } = read(call, userIds)
    // dimensionKey is an object whose dimensionCode picks one habit; without it the rate covers
    // all habits.
    const judged = habits.filter(({ code }) => !dimensionKey || code === dimensionKey.dimensionCode)
    // The fields are picked by hand so that whatever else staffRates carries over from the staff
    // entry stays out of the answer.
    return staffRates(scope, communicationRows(chosen, judged)).map(({ userId, userName, rate }) => ({
      userId,
      userName,
      rate,
    }))
  },
  'POST /quantum/communication/dimension/stat': call => {
    const { chosen } = read(call, call.body.allUserIds)
    // Without any visit the answer is an empty list, not a row of dimensions with nothing behind
    // them. The dimensionId is the habit's place counted from 1, so reordering habits changes the
    // ids.
    return (chosen.length ? habits : []).map((habit, index) => ({
      modelId: call.body.modelId,
      modelVersion: 1,
      dimensionId: String(index + 1),
      dimensionCode: habit.code,
      dimensionName: habit.name,
      teamRate: mean(communicationRows(chosen, [habit])),
    }))
  },
})
