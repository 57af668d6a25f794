/**
 * What was chosen on the page of a tab, for this user and project. The tab bar opens the page anew each time, and there
 * it goes on where it was left, until the user signs out or the app ends.
 */
import { events } from '@/platform/events'
import { userScope } from './scopedStorage'

const choices = new Map<string, unknown>()
events.on('draftsCleared', () => choices.clear())
const keyOf = (page: string) => `${page} ${userScope()}`

export const keptChoice = <T>(page: string) => choices.get(keyOf(page)) as T | undefined
export const keepChoice = (page: string, choice: unknown) => void choices.set(keyOf(page), choice)
