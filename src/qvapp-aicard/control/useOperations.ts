import { reactive } from 'vue'
import { showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'
import { formatDate } from '@/utils/date'
import { endManagerVisit, startManagerVisit } from '../api/visitManager'
import type { SalerStatusCard } from './api'
import { isRealTimeBadge, isReceiving } from './rules'

export interface Operation {
  isEnding: boolean
  hasFailed: boolean
  /** The server has done it, which the board has yet to show. */
  isDone?: boolean
  /** The start or end time that was sent, in ms. */
  time: number
}

export interface BoardHost {
  /** A start goes on to the visitor order. */
  canVisit(): boolean
  updateList(): unknown
  openVisit(time: number, card: SalerStatusCard): unknown
}

const settleWait = 1000
const delay = () => new Promise<void>(resolve => setTimeout(resolve, settleWait))

/** Starts and ends receptions. The server may take 27 s, so the board goes on after a second and the cell shows the rest. */
export function useOperations(host: BoardHost) {
  /** By salesperson. */
  const operations = reactive(new Map<unknown, Operation>())

  async function send(card: SalerStatusCard, time: number) {
    const { id, saleId } = card
    const isEnding = isReceiving(card)
    const text = formatDate(time)
    operations.set(saleId, { isEnding, hasFailed: false, time })
    const request = isEnding ? endManagerVisit : startManagerVisit
    const answer = await request({ id, saleId, startVisitTime: text, endVisitTime: text })
    const hasFailed = String(answer.code) !== '0'
    // The cell stays busy until the board shows the new state: the old button would invite a second tap.
    operations.set(saleId, { isEnding, hasFailed, isDone: !hasFailed, time })
    if (hasFailed) showToast(failureText(answer, isEnding ? '结束接待失败' : '开始接待失败'))
    void host.updateList()
    return !hasFailed
  }

  /** Resolves when the dialog may close. */
  async function startOrEnd(card: SalerStatusCard, time: number) {
    const goesOn = !isReceiving(card) && host.canVisit()
    const sent = send(card, time)
    const isAnswered = await masked('', () => Promise.race([sent.then(() => true), delay()]))
    if (!isAnswered) void host.updateList()
    if (goesOn && (await sent)) void host.openVisit(time, card)
  }

  /** A failure is out of date once the salesperson's state has changed all the same. */
  function operationOf(card: SalerStatusCard) {
    const operation = operations.get(card.saleId)
    return operation?.isEnding === isReceiving(card) ? operation : undefined
  }

  /** Drops such failures, which would otherwise show again after the next change of state, and all that is done. */
  function forgetOutdated(cards: SalerStatusCard[]) {
    for (const card of cards) {
      const { isDone, hasFailed } = operations.get(card.saleId) ?? {}
      if (isDone || (hasFailed && !operationOf(card))) dismiss(card)
    }
  }

  const dismiss = (card: SalerStatusCard) => operations.delete(card.saleId)

  /** Repeats a failed start with the time that the manager picked; a real-time badge starts now. */
  function reStart(card: SalerStatusCard) {
    const picked = isRealTimeBadge(card) ? undefined : operationOf(card)?.time
    return startOrEnd(card, picked ?? Date.now())
  }

  return { startOrEnd, reStart, operationOf, forgetOutdated, dismiss }
}
