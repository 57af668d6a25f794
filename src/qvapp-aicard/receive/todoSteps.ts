/** Grouping, merging and slicing for the to-do sheet. No function changes what it is given. */
import { toTimestampMs } from '@/utils/date'
import { deepClone } from '@/utils/deepClone'
import { isWaitingForMatch } from '@/utils/virtualVisit'
import type { BindAudioReqItem, ReceptionTime, ReceptionTodo, ReceptionTodoVisit } from './api'

/** Who arrives within this time of one another may have come together. */
const partyWindow = 5 * 60_000

const visitorsOf = (todo: ReceptionTodo) => todo.visitList ?? []
const uniqueById = (visitors: ReceptionTodoVisit[]) =>
  visitors.filter(({ id }, at) => id && visitors.findIndex(other => other.id === id) === at)

/** The index after an item was removed: the one on show stays, or the next takes its place. */
export function indexAfterRemoval<T>(rest: readonly T[], shown: T, index: number) {
  const now = rest.indexOf(shown)
  return now >= 0 ? now : Math.max(0, Math.min(index, rest.length - 1))
}

export const offeredVisitors = (todos: ReceptionTodo[]) => deepClone(uniqueById(todos.flatMap(visitorsOf)))

/** The visitors who arrived close to one another, party by party. The reception began with a visitor of its own. */
function suspectedParties(visitors: ReceptionTodoVisit[], receptionStart?: string) {
  const arrivals = [{ startVisitTime: receptionStart }, ...visitors]
    .map(visitor => ({ visitor, time: toTimestampMs(visitor.startVisitTime) }))
    .filter(({ time }) => time > 0)
    .sort((one, other) => one.time - other.time)
  const parties: (typeof arrivals)[] = []
  for (const [at, arrival] of arrivals.entries())
    if (at && arrival.time - arrivals[at - 1].time <= partyWindow) parties.at(-1)!.push(arrival)
    else parties.push([arrival])
  return parties
    .filter(party => party.length > 1)
    .map(party => visitors.filter(visitor => party.some(arrival => arrival.visitor === visitor)))
}

/** One to-do per recording, in order of first appearance; those without a recording follow unmerged. */
function mergeByRecording(todos: ReceptionTodo[]): ReceptionTodo[] {
  const byRecording = new Map<string, ReceptionTodo>()
  for (const todo of todos) {
    const id = todo.relevanceVisit?.id
    if (!id) continue
    const kept = byRecording.get(id)
    if (!kept) byRecording.set(id, { ...todo })
    else {
      kept.visitList = uniqueById([...visitorsOf(kept), ...visitorsOf(todo)])
      kept.sameGroupVisitList &&= uniqueById([...kept.sameGroupVisitList, ...(todo.sameGroupVisitList ?? [])])
    }
  }
  return [...byRecording.values(), ...todos.filter(todo => !todo.relevanceVisit?.id)]
}

/**
 * Sorts the chosen visitors into suspected parties and recordings to be sliced.
 * `suspectsParties` is false for visitors of whom the user has said that they were none.
 */
export function getSameAndBind(
  chosen: readonly ReceptionTodoVisit[],
  todoList: ReceptionTodo[],
  { suspectsParties = true } = {},
) {
  const ids = new Set(chosen.map(({ id }) => id).filter(Boolean))
  const chosenIn = (todo: ReceptionTodo) => visitorsOf(todo).filter(({ id }) => ids.has(id))
  const same: ReceptionTodo[] = []
  /** Keyed by the id of the party's first visitor. */
  const similar = new Map<unknown, ReceptionTodo>()
  for (const id of ids) {
    const todo = todoList.find(one => visitorsOf(one).some(visitor => visitor.id === id))
    if (!todo) continue
    const recording = todo.relevanceVisit?.id
    const siblings = recording ? todoList.filter(one => one.relevanceVisit?.id === recording) : [todo]
    const visitors = uniqueById(siblings.flatMap(chosenIn))
    const parties = suspectsParties ? suspectedParties(visitors, todo.relevanceVisit?.startVisitTime) : []
    const isIn = (party: ReceptionTodoVisit[], visitor: ReceptionTodoVisit) =>
      party.some(one => one.id === visitor.id)
    const party = parties.find(one => isIn(one, { id: id! }))
    if (party) similar.set(party[0].id, { ...todo, visitList: party })
    else
      same.push({
        ...todo,
        visitList: chosenIn(todo).filter(visitor => !parties.some(one => isIn(one, visitor))),
        sameGroupVisitList: visitors,
      })
  }
  return deepClone({
    sameGroupVisitList: mergeByRecording(same),
    similarGroupVisitList: [...similar.values()],
  })
}

/** The input of the slicing step: only visitors whom the to-do still lists are sliced. */
export const toRecordingItems = (todos: ReceptionTodo[]) =>
  deepClone(todos).map(todo => {
    const { visitList, sameGroupVisitList } = todo
    if (visitList && sameGroupVisitList)
      todo.sameGroupVisitList = sameGroupVisitList.filter(
        ({ id }) => id && visitList.some(one => one.id === id),
      )
    return todo
  })

/** Every ticked visitor gets the whole reception. */
export const partyBindItems = (group: ReceptionTodo, tickedIds: readonly unknown[]): BindAudioReqItem[] =>
  visitorsOf(group)
    .filter(({ id }) => tickedIds.includes(id))
    .map(({ id, visitInfo }) => ({
      virtuallyVisitId: id,
      matchVisitId: visitInfo?.id,
      startVisitTime: group.relevanceVisit?.startVisitTime ?? '',
      endVisitTime: group.relevanceVisit?.endVisitTime ?? '',
    }))

export interface RemainingVisitors {
  unselectedItem: ReceptionTodo[]
  otherItem: ReceptionTodoVisit[]
}

export function tidyNonGroupCustomerData(
  groups: ReceptionTodo[],
  shown: ReceptionTodo,
  tickedIds: readonly unknown[],
): RemainingVisitors {
  const unticked = (group: ReceptionTodo) => visitorsOf(group).filter(({ id }) => !tickedIds.includes(id))
  const visitList = unticked(shown)
  return deepClone({
    unselectedItem: visitList.length ? [{ ...shown, visitList }] : [],
    otherItem: groups.flatMap(unticked),
  })
}

/** Lets the slices of each recording follow one another without a gap, up to the reception's end. */
export const initDataTidy = (items: ReceptionTodo[]) =>
  deepClone(items).map(item => {
    const { relevanceVisit, sameGroupVisitList: visitors } = item
    if (!visitors?.length) return item
    for (const visitor of visitors) visitor.preCutStartTime ||= visitor.startVisitTime
    visitors.forEach((visitor, at) => {
      visitor.preCutEndTime = visitors[at + 1]
        ? visitors[at + 1].preCutStartTime
        : relevanceVisit?.endVisitTime
    })
    if (relevanceVisit) {
      relevanceVisit.preCutStartTime ||= relevanceVisit.startVisitTime
      relevanceVisit.preCutEndTime = visitors[0].preCutStartTime
    }
    return item
  })

/** The slices to bind: the recording's own reception, if it has a visitor order, then the other visitors. */
export function slicesOf({ relevanceVisit: own, sameGroupVisitList }: ReceptionTodo): ReceptionTodoVisit[] {
  const visitors = sameGroupVisitList ?? []
  if (!own?.mateVisitId || isWaitingForMatch(own)) return visitors
  return [{ ...own, visitInfo: { id: own.mateVisitId } }, ...visitors]
}

export const sliceBindItems = (item: ReceptionTodo): BindAudioReqItem[] =>
  slicesOf(item).map(({ id, visitInfo, preCutStartTime, preCutEndTime }) => ({
    virtuallyVisitId: id,
    matchVisitId: visitInfo?.id,
    startVisitTime: preCutStartTime ?? '',
    endVisitTime: preCutEndTime ?? '',
  }))

/** Neighbouring slices stay where they are. An id that is no visitor's means the recording's own slice. */
export function correctSlice(item: ReceptionTodo, { id, startTime, endTime }: ReceptionTime): ReceptionTodo {
  const corrected = deepClone(item)
  const slice = corrected.sameGroupVisitList?.find(visitor => visitor.id === id) ?? corrected.relevanceVisit
  if (slice) Object.assign(slice, { preCutStartTime: startTime, preCutEndTime: endTime })
  return corrected
}
