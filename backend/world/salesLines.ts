import { talks } from './talks'

/** The consultant's longer sentences in the sample talks, each with the customer's words before it and its audio. */
export const salesLines = (
  ['first-visit', 'second-visit', 'price-talk', 'consultation', 'phone-follow-up'] as const
).flatMap(name => {
  const { lines, title } = talks.get(name)
  return lines.flatMap(({ role, text, beginTime, endTime }, at) =>
    role === 'sale' && text.length >= 26
      ? [
          {
            text,
            talk: title,
            question: lines[at - 1]?.role === 'customer' ? lines[at - 1].text : '',
            audioPath: `/local-backend/piece/${name}-${beginTime}-${endTime}.mp3`,
          },
        ]
      : [],
  )
})
export type SalesLine = (typeof salesLines)[number]

export const linesAbout = (words: readonly string[]) =>
  salesLines.filter(({ text }) => words.some(word => text.includes(word)))
