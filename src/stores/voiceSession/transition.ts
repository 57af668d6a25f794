import * as context from './contextRules'
import * as recording from './recordingRules'
import { leaveCustomer, resetSession, type Effect, type Step, type VoiceSalesSession } from './state'
import * as submission from './submissionRules'

const rules = { ...context, ...recording, ...submission, leaveCustomer, resetSession }
type Rules = typeof rules

/** The name of a rule followed by its arguments. */
export type SessionEvent = {
  [Name in keyof Rules]: Rules[Name] extends (step: Step, ...args: infer Args) => void
    ? [Name, ...Args]
    : never
}[keyof Rules]

/** Pure: returns the next state and the effects that the store has to run. */
export function transition(
  current: VoiceSalesSession,
  [name, ...args]: SessionEvent,
  world: Pick<Step, 'now' | 'newId'>,
) {
  const effects: Effect[] = []
  const step: Step = { ...world, state: { ...current }, run: effect => void effects.push(effect) }
  const rule = rules[name] as (step: Step, ...args: unknown[]) => void
  rule(step, ...args)
  return { state: step.state, effects }
}
