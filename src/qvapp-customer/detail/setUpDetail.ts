/*
 * Builds the customer's page: it provides the detail object, runs the set-up of each part with it
 * and gathers the commands that they return. These are offered together at the end, and parts
 * reach each other's through detail.commands.
 */
import { provideApplyEdit } from '@/composables/useApplyEdit'
import type { Commands } from './commands'
import { provideDetail } from './context'
import comments from './parts/comments'
import editRight from './parts/editRight'
import forcedOrder from './parts/forcedOrder'
import guide from './parts/guide'
import journey from './parts/journey'
import manualEnd from './parts/manualEnd'
import memo from './parts/memo'
import more from './parts/more'
import panke from './parts/panke'
import phone from './parts/phone'
import portrait from './parts/portrait'
import prompts from './parts/prompts'
import reception from './parts/reception'
import redistribute from './parts/redistribute'
import reminders from './parts/reminders'
import scores from './parts/scores'
import share from './parts/share'
import sketch from './parts/sketch'
import summaries from './parts/summaries'
import toolbar from './parts/toolbar'
import voiceSales from './parts/voiceSales'
import { useCustomerDetail } from './useCustomerDetail'
import { useLeaving } from './useLeaving'

/** Sets up the customer's page, in whichever layout. The type check reports a command that nothing offers. */
export function setUpDetail() {
  const detail = provideDetail()
  // Wrapped in a function so that the command is looked up when it is called; it has not been
  // offered yet at this point.
  provideApplyEdit(() => detail.commands.openApplyEditPopup())
  // Spreading calls each set-up in turn, so the order here is also the order in which parts
  // register their entries. Where two return a command of the same name, the later one wins.
  const commands: Commands = {
    ...useCustomerDetail(),
    ...useLeaving(),
    ...comments(detail),
    ...editRight(detail),
    ...forcedOrder(detail),
    ...guide(detail),
    ...journey(detail),
    ...manualEnd(detail),
    ...memo(detail),
    ...more(detail),
    ...reminders(detail),
    ...panke(detail),
    ...phone(detail),
    ...portrait(detail),
    ...prompts(detail),
    ...reception(detail),
    ...redistribute(detail),
    ...scores(detail),
    ...share(detail),
    ...sketch(detail),
    ...summaries(detail),
    ...toolbar(detail),
    ...voiceSales(detail),
  }
  // The gathered commands can be called only from here on: a part may use another's in a handler,
  // but not during its own set-up.
  detail.offer(commands)
  return detail
}
