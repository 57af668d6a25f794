import consultation from '../assets/sounds/consultation.json'
import firstVisit from '../assets/sounds/first-visit.json'
import phoneFollowUp from '../assets/sounds/phone-follow-up.json'
import priceTalk from '../assets/sounds/price-talk.json'
import quiet from '../assets/sounds/quiet.json'
import salesSession from '../assets/sounds/sales-session.json'
import secondVisit from '../assets/sounds/second-visit.json'
import short from '../assets/sounds/short.json'

/** A spoken talk: its sound lies beside the transcript in `sounds/` and fits it to the tenth of a second. */
export interface Talk {
  /** The stored file that plays it. */
  fileId: string
  title: string
  /** Milliseconds, and the bytes of the sound. */
  duration: number
  size: number
  /** What the AI makes of it; empty for a recording without speech. */
  summary: string
  needs: string[]
  objections: string[]
  next: string[]
  lines: TalkLine[]
}

export interface TalkLine {
  /** "sale" is the consultant. */
  role: 'sale' | 'customer'
  text: string
  beginTime: number
  endTime: number
}

type Stored = Omit<Talk, 'lines'> & { lines: (Partial<TalkLine> & { say?: string; pause?: number })[] }

const talk = ({ lines, ...rest }: Stored): Talk => ({
  ...rest,
  lines: lines.flatMap(({ role, text, beginTime, endTime }) =>
    text ? [{ role: role!, text, beginTime: beginTime!, endTime: endTime! }] : [],
  ),
})

const all: Record<TalkName, Talk> = {
  'first-visit': talk(firstVisit as Stored),
  'second-visit': talk(secondVisit as Stored),
  'price-talk': talk(priceTalk as Stored),
  'phone-follow-up': talk(phoneFollowUp as Stored),
  short: talk(short as Stored),
  quiet: talk(quiet as Stored),
  consultation: talk(consultation as Stored),
  'sales-session': talk(salesSession as Stored),
}

export type TalkName =
  | 'first-visit'
  | 'second-visit'
  | 'price-talk'
  | 'phone-follow-up'
  | 'short'
  | 'quiet'
  | 'consultation'
  | 'sales-session'

/** The sounds are MP3 of constant rate: a frame of 72 bytes lasts 36 ms, and 225 bytes lie before the first. */
export const byteAt = (ms: number) => 225 + Math.floor(ms / 36) * 72
const seconds = (ms: number) => String(Math.round(ms / 1000)).padStart(3, '0')

export const talks = {
  all,
  names: Object.keys(all) as TalkName[],
  get: (name: TalkName) => all[name],
  /** How keen the AI finds the customer. */
  intentLevels: { 'first-visit': 'B', 'second-visit': 'A', consultation: 'B' } as Partial<
    Record<TalkName, string>
  >,
  /** A recording that comes from a simulated device is one of the sample talks, and so has its text. */
  bySize: (size: number) => (Object.keys(all) as TalkName[]).find(name => all[name].size === size),
  /** The id of a file that holds only a part of the talk: the whole one's, then the first and the last second. */
  partFile: (name: TalkName, from: number, to: number) => `${all[name].fileId}${seconds(from)}${seconds(to)}`,
  /** The talk in a file, and which of the sound's bytes the file holds. */
  byFile(fileId: string) {
    const name = (Object.keys(all) as TalkName[]).find(name => all[name].fileId === fileId.slice(0, 8))
    const [, from, to] = /^\d{8}(\d{3})(\d{3})$/.exec(fileId) ?? []
    if (!name || (!to && fileId.length > 8)) return undefined
    return to
      ? { name, from: byteAt(Number(from) * 1000), to: Math.min(byteAt(Number(to) * 1000), all[name].size) }
      : { name, from: 0, to: all[name].size }
  },
}
