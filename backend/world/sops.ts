import type { PankeSop } from '../../src/api/pankeApi'
import { customers } from './customers'
import { recordings } from './recordings'
import { stamp } from './time'
import { visits } from './visits'

/** A guided review of a customer after a visit. */
export interface Sop extends PankeSop {
  vorId: string
  /** Who held it; else the customer's consultant. */
  userId?: string
  /** Seconds. */
  duration: number
  createTime: string
  /** The status of each AI task that has been started. */
  tasks: Record<string, number>
  /** What a review session hands in beside it. */
  [field: string]: unknown
}

const all: Sop[] = [
  // Typed, waits for its summary: managers are asked to finish it.
  sop('38001', '10100001', { stage: 3, status: 2, type: 4 }),
  // By voice, begun and left.
  sop('38002', '10100007', { stage: 1, status: 1, type: 3 }),
  sop('38003', '10100006', {
    stage: 3,
    status: 3,
    type: 4,
    sopFinished: true,
    analysisFinished: true,
    duration: 754,
  }),
]
// By voice and finished, with a sample recording.
const spoken = recordings.ofEstate('1101').find(({ kind, talk }) => kind === 'panke' && talk)
if (spoken)
  all.unshift(
    sop('38000', spoken.vorId, {
      stage: 3,
      status: 3,
      type: 3,
      sopFinished: true,
      analysisFinished: true,
      fileId: spoken.fileId,
      duration: Math.round(spoken.duration / 1000),
    }),
  )
let newest = 38006

function sop(id: string, vorId: string, more: Partial<Sop> = {}): Sop {
  return {
    id,
    vorId,
    visitId: visits.ofCustomer(vorId).at(-1)?.id ?? '',
    stage: 1,
    status: 1,
    type: 4,
    sopFinished: false,
    analysisFinished: false,
    duration: 0,
    createTime: visits.ofCustomer(vorId).at(-1)?.endTime || stamp(),
    tasks: {},
    ...more,
  }
}

/** Only typed reviews or those by voice: a session that ends without texts counts as typed. */
const isOf = ({ type }: Sop, asked: unknown) => !asked || (Number(asked) === 3) === (type === 3)

export const sops = {
  last: (vorId: string, type?: unknown) => all.findLast(one => one.vorId === vorId && isOf(one, type)),
  ofCustomer: (vorId: string) => all.filter(one => one.vorId === vorId),
  find: (id: unknown) => all.find(one => one.id === String(id)),
  add: (vorId: string, more?: Partial<Sop>) => {
    const made = sop(String(++newest), vorId, { createTime: stamp(), ...more })
    all.push(made)
    return made
  },
  remove: (one: Sop) => void all.splice(all.indexOf(one), 1),
  /** Projects that run guided reviews. */
  isOffered: (estateId: string) => estateId === '1101',
}

customers.onMerge((from, into) => {
  for (const one of all) if (one.vorId === from.vorId) one.vorId = into.vorId
})
