import { onScopeDispose, shallowRef, triggerRef } from 'vue'
import { reportError } from '@/platform/log'

export interface CardBoardOptions<Card, Extra> {
  /** The chain skips the cards for which this is false. */
  shouldLoad(card: Card): boolean
  /**
   * Loads one card and returns the fields to store in its record. It handles its own failures.
   * `extra` is what `reload` was given; the chain gives none.
   */
  load(card: Card, extra?: Extra): Promise<Partial<Card>>
}

/** Loads the cards of a board one after another. A response is stored only if it is the newest for its card. */
export function useCardBoard<Card extends object, Extra = undefined>(options: CardBoardOptions<Card, Extra>) {
  const cardList = shallowRef<Card[]>([])
  const newest = new Map<number, symbol>()
  /** The position that the chain is loading; -1 restarts it. */
  let reqNum = -1
  let leady = true

  /** Replaces a card's record by a copy with these fields, in the list that `show` was given. */
  function update(index: number, fields: Partial<Card>) {
    if (!cardList.value[index]) return
    cardList.value[index] = { ...cardList.value[index], ...fields }
    triggerRef(cardList)
  }

  /** Loads one card beside the chain. */
  async function reload(index: number, extra?: Extra) {
    const ticket = Symbol()
    newest.set(index, ticket)
    try {
      const fields = await options.load(cardList.value[index], extra)
      if (newest.get(index) === ticket) update(index, fields)
    } catch (error) {
      reportError('card load', error)
    }
  }

  async function reqOver() {
    leady = false
    while (++reqNum < cardList.value.length) {
      // A card that the user has reloaded meanwhile keeps the tab they chose on it.
      if (!newest.has(reqNum) && options.shouldLoad(cardList.value[reqNum])) await reload(reqNum)
    }
    leady = true
  }

  /** Ends the chain and drops the responses that are on their way. */
  function stop() {
    newest.clear()
    reqNum = Infinity
  }

  /** Shows these cards, or the same ones again, and loads them from the first. A running chain is redirected. */
  function show(cards = cardList.value) {
    newest.clear()
    cardList.value = cards
    reqNum = -1
    if (leady) void reqOver()
  }

  onScopeDispose(stop)
  return { cardList, show, stop, update, reload }
}
