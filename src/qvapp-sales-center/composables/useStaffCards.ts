/*
 * Joins two sources into one list of cards: the paged staff list gives the rows and their order,
 * and separate requests give the figures. A change of the list starts requests for users that have
 * none yet, and a card shows its merged entry from the figures map once there is one, else the
 * plain list row. Each request leaves a token per user, and its results are written only where
 * that token is still the newest. A poll repeats the requests while some card shows a running
 * recording.
 */
import { computed, shallowReactive, watch } from 'vue'
import { getStaffCardData, pageStaffList, type StaffCard } from '@/api/staff-list-api'
import { usePagedList } from '@/composables/usePagedList'
import { usePoll } from '@/composables/usePoll'
import { reportError } from '@/platform/log'
import { mergeStaffCardData, validateCardData, validateStaffPage, type ListedCard } from '../utils/staffList'

/**
 * Largest number of ids in one request: 250 users are asked for in chunks of 100, 100 and 50.
 */
const chunkSize = 100

/** The list may leave it to the figures to tell about a running recording. */
const listedFields = (card: StaffCard) =>
  Object.fromEntries(
    Object.entries(card).filter(([field, value]) => value !== null || !field.startsWith('recording')),
  ) as StaffCard

/** The paged staff list. Figures load separately; for each user only the newest request counts. */
export function useStaffCards(query: () => object) {
  const figures = shallowReactive(new Map<string, ListedCard>())
  const newest = new Map<string, object>()
  let refreshing: Promise<unknown> | undefined

  const record = usePagedList<StaffCard>(
    async ({ page }) => {
      // A failed request is passed on as null data, so validateStaffPage deals with both a failure
      // and a malformed page.
      const { data } = await pageStaffList({ ...query(), pageNum: page, pageSize: 20 }).catch(() => ({
        data: null,
      }))
      return validateStaffPage(data, page)
    },
    { size: 20, key: 'userId' },
  )
  const cards = computed<ListedCard[]>(() => record.list.map(card => figures.get(card.userId) ?? card))
  const cardOf = (id: string) => figures.get(id) ?? record.list.find(card => card.userId === id)

  async function loadFigures(userIds: string[], markPending = false) {
    const request = {}
    const change = (next: (card: ListedCard) => ListedCard) => {
      // Skips users that a later request has taken over and those that are no longer known, so one
      // answer may update just part of its ids.
      for (const id of userIds)
        if (newest.get(id) === request && cardOf(id)) figures.set(id, next(cardOf(id)!))
    }
    for (const id of userIds) newest.set(id, request)
    if (markPending) change(card => ({ ...card, cardDataStatus: 'PENDING' }))
    try {
      const chunks = Array.from({ length: Math.ceil(userIds.length / chunkSize) }, (_, index) =>
        userIds.slice(index * chunkSize, (index + 1) * chunkSize),
      )
      // The chunks succeed or fail together: one rejected request sends all users of this load to
      // the catch.
      const answers = await Promise.all(chunks.map(chunk => getStaffCardData(chunk)))
      const items = validateCardData(
        answers.flatMap(({ data }) => data?.items ?? []),
        userIds,
      )
      change(card => mergeStaffCardData(card, items.get(card.userId)!, Date.now()))
    } catch (error) {
      reportError('Staff card data', error)
      // A failed refresh keeps the figures on show.
      change(card => (card.cardDataStatus === 'AVAILABLE' ? card : { ...card, cardDataStatus: 'FAILED' }))
    }
  }

  // A new first page asks for its figures again. Those on show stay until they arrive.
  watch(
    () => record.list,
    list => {
      // Also cuts off the requests under way, since their tokens are gone. The sync flush makes
      // this happen before the watcher below picks the ids to load.
      newest.clear()
      if (!list.length) figures.clear()
      for (const card of list) {
        const old = figures.get(card.userId)
        if (!old) continue
        const { metrics, cardDataStatus } = old
        // New list fields replace old ones, but metrics and status stay: an AVAILABLE card does
        // not fall back to the PENDING of its new row.
        figures.set(card.userId, { ...old, ...listedFields(card), metrics, cardDataStatus })
      }
    },
    { flush: 'sync' },
  )
  // After a further page, users from earlier pages still have a token, so just the added ones are
  // requested.
  watch(
    () => record.list.map(card => card.userId),
    ids => void loadFigures(ids.filter(id => !newest.has(id))),
  )

  async function refreshCards(force = false) {
    // A forced refresh waits for the running one and then asks again; an unforced one gives up
    // instead.
    if (force) await refreshing
    if (refreshing || record.loading || !(force || cards.value.some(card => card.recording))) return
    refreshing = loadFigures(cards.value.map(card => card.userId))
    // loadFigures handles its own failures, so the line below is reached and later refreshes are
    // not blocked.
    await refreshing
    refreshing = undefined
  }

  usePoll(() => refreshCards(), 15_000).start()
  return { record, cards, cardOf, loadFigures, refreshCards }
}
