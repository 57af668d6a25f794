/** How colleagues are named in the text of a comment: "@" and the name, with a blank behind. */
import { literal } from '@/utils/highlight'
import type { ColleagueItem } from './commentApi'

type Named = Pick<ColleagueItem, 'userId' | 'userName'>

export const tokenOf = ({ userName }: Pick<Named, 'userName'>) => `@${userName}`

/** The last typed character asks for somebody to mention. */
export const asksForColleague = (text: string) => /@\n?$/.test(text)

/** The text without the "@" that asked for somebody. */
export const withoutAsking = (text: string) => text.replace(/@\n?$/, '')

/** Deleting the blank behind a mention takes the whole mention away. */
export function withoutCutToken(before: string, now: string, tokens: readonly string[]) {
  if (before !== `${now} `) return now
  const last = now.slice(now.lastIndexOf('@'))
  return tokens.includes(last) ? now.slice(0, -last.length) : now
}

/** Mentions stand at the front; the "@" that asked for them goes. */
export const withMentions = (text: string, users: readonly Named[]) =>
  users.length ? `${users.map(tokenOf).join(' ')} ${withoutAsking(text)}` : text

/** Who of those picked is still named, and what is left to say. A name may begin with another one. */
export function readMentions(text: string, picked: readonly Named[]) {
  const names = [...new Set(picked.map(({ userName }) => userName))]
  const found = new Set<string>()
  let rest = text
  for (const name of names.sort((one, other) => other.length - one.length)) {
    const token = new RegExp(`${literal(tokenOf({ userName: name }))}(?: |(?=\\s|$))`, 'gi')
    rest = rest.replace(token, () => (found.add(name), ''))
  }
  return {
    toUserIds: picked.filter(({ userName }) => found.has(userName)).map(({ userId }) => userId),
    text: rest.trim(),
  }
}
