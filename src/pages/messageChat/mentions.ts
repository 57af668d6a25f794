import type { MentionMap } from '@/qv-base/utils/imRecords'

/** Those of the picked members who are still named in the text. A name may begin with another one. */
export function mentionsIn(text: string, picked: MentionMap): MentionMap {
  const longestFirst = Object.entries(picked).sort(([, a], [, b]) => b.nick.length - a.nick.length)
  const found = new Set<string>()
  let rest = text
  for (const [, { nick }] of longestFirst) {
    if (rest.includes(`@${nick}`)) found.add(nick)
    rest = rest.split(`@${nick}`).join('\n')
  }
  return Object.fromEntries(longestFirst.filter(([, { nick }]) => found.has(nick)))
}
