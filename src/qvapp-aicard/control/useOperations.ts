import { reactive } from 'vue'
import { hideLoading, showLoading, showToast } from '@/platform/dialogs'
import { failureText } from '@/qv-base/http/failure'
import { formatDate } from '@/utils/date'
import { endManagerVisit, startManagerVisit } from '../api/visitManager'
import type { SalerStatusCard } from './api'
import { isReceiving } from './rules'

export interface Operation {
  isEnding: boolean
  hasFailed: boolean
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
    operations.set(saleId, { isEnding, hasFailed: false })
    const request = isEnding ? endManagerVisit : startManagerVisit
    const answer = await request({ id, saleId, startVisitTime: text, endVisitTime: text })
    if (String(answer.code) === '0') return operations.delete(saleId)
    operations.set(saleId, { isEnding, hasFailed: true })
    showToast(failureText(answer, isEnding ? '结束接待失败' : '开始接待失败'))
    return false
  }

  /** Resolves when the dialog may close. */
  async function startOrEnd(card: SalerStatusCard, time: number) {
    showLoading({ mask: true })
    try {
      const sent = send(card, time)
      if (isReceiving(card) || !host.canVisit()) {
        await Promise.race([sent, delay()])
        void host.updateList()
        return
      }
      void delay().then(() => {
        hideLoading()
        return host.updateList()
      })
      if (!(await sent)) return
      void host.updateList()
      void host.openVisit(time, card)
    } finally {
      hideLoading()
    }
  }

  /** A failure is out of date once the salesperson's state has changed all the same. */
  function operationOf(card: SalerStatusCard) {
    const operation = operations.get(card.saleId)
    return operation?.isEnding === isReceiving(card) ? operation : undefined
  }

  return { startOrEnd, operationOf, dismiss: (card: SalerStatusCard) => operations.delete(card.saleId) }
}
