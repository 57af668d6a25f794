import { inject, type InjectionKey } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { getReportCard, type CardAnswer } from './api/weeklyReportApi'

/** What the cards know of the page that shows them. */
export interface ReportContext {
  reportId: string
  /** False behind a shared link: no push, remind or jump controls. */
  shareType: boolean
  /** Speech points open their rules. */
  jump: boolean
  /** Batch actions are reported as click events. */
  reportsBatches: boolean
  /** The interpretations, which stand above the cards' lists, have loaded or failed. */
  readonly areRemarksSettled: boolean
}
export const reportContextKey: InjectionKey<ReportContext> = Symbol('weekly report')
export const useReport = () => inject(reportContextKey)!

/** Loads a card's data when the card is created. A response without data leaves the figures at 0. */
export function useCardData<T = CardAnswer>(path: string) {
  const { reportId } = useReport()
  const state = useLoad(async () => ({ answer: ((await getReportCard<T>(path, reportId)).data ?? {}) as T }))
  void state.load()
  return state
}
