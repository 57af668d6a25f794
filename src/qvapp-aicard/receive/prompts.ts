/** What the console opens, by itself and on a tap of the big button. */
import type { StartReception, SysConfig } from '@/api/virtualVisit'
import { isWaitingForMatch, type VirtualVisit } from '@/utils/virtualVisit'

export type Opening = 'switchPrompt' | 'startPrompt' | 'endPrompt' | 'finish' | 'manualEnd'

/** Remembered for the big button until they have been carried out. */
export type PendingPrompt = 'switchPrompt' | 'startPrompt'

/** In this mode the badge's own key stops the recording, and the app can only close the reception. */
const isInterflowManualMode = ({ audioModel, recordEnableMode }: SysConfig) =>
  Number(audioModel) === 3 && Number(recordEnableMode) === 2

/** Salespeople write the visitor order themselves; with source 1 the desk does. */
export const createsOwnOrders = ({ visitSource }: SysConfig) => [2, 3].includes(Number(visitSource))

/** Receptions may start by themselves when the desk registers a visitor. */
export const offersAutoReceive = ({ audioModel, visitSource, recordEnableMode }: SysConfig) =>
  Number(audioModel) === 3 && Number(visitSource) === 1 && Number(recordEnableMode) === 1

const needsVisitorOrder = (current: VirtualVisit, config: SysConfig) =>
  createsOwnOrders(config) && (!current.mateVisitId || isWaitingForMatch(current))

export interface ConsoleFacts {
  /** False once anything has opened by itself. */
  isAutoMsgConfirm: boolean
  config: SysConfig
  current?: VirtualVisit
  hasArrival: boolean
  /** Only when the console was opened for a customer. */
  customerCheck?: StartReception
}

function endCheck({ config, current, hasArrival }: ConsoleFacts): Opening | undefined {
  if (!current) return undefined
  if (isInterflowManualMode(config)) return 'manualEnd'
  if (Number(config.visitSource) === 1) return hasArrival ? undefined : 'finish'
  if (current.mateVisitId && !isWaitingForMatch(current)) return 'finish'
  return createsOwnOrders(config) ? 'endPrompt' : undefined
}

export function autoOpening(facts: ConsoleFacts): Opening | undefined {
  const { isAutoMsgConfirm, customerCheck } = facts
  if (!isAutoMsgConfirm) return undefined
  if (customerCheck?.hasReceptionOther) return 'switchPrompt'
  const ending = endCheck(facts)
  if (ending || !customerCheck) return ending
  return customerCheck.hasReception && customerCheck.hasMyself ? 'finish' : 'startPrompt'
}

export function bigButtonOpening(
  pending: PendingPrompt | undefined,
  current: VirtualVisit | undefined,
  config: SysConfig,
): Opening | 'start' {
  if (!current) return pending ?? 'start'
  if (isInterflowManualMode(config)) return 'manualEnd'
  return needsVisitorOrder(current, config) ? 'endPrompt' : 'finish'
}
