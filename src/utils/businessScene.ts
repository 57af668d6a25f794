/** Business scenes of visits, recordings and the journey: services name one scene in several ways. */
import { textOf } from './looseFields'

const aliases: Record<string, string> = {
  aivoice: 'interview',
  visit: 'interview',
  panke: 'review',
  sop: 'review',
}

const labels: Record<string, string> = {
  all: '综合',
  interview: '面谈',
  follow: '跟进',
  review: '复盘',
  pre: '认筹',
  sub: '认购',
  sign: '签约',
  medical_beauty: '接诊',
}

const workLabels: Record<string, string> = {
  reception: '接待',
  negotiation: '谈单',
  measure: '量房',
  invite: '客户邀约',
  maintain: '客户维护',
  review: '复盘',
}

const none = '暂无'
const own = (table: Record<string, string>, key: string) =>
  Object.hasOwn(table, key) ? table[key] : undefined

/** The one key of a scene; an unknown one in lower case. */
export function normalizeSceneKey(key: unknown): string {
  const known = textOf(key).toLowerCase()
  return own(aliases, known) ?? known
}

export const sceneLabel = (key: unknown): string =>
  own(labels, normalizeSceneKey(key)) ?? (textOf(key) || none)

export const workSceneLabel = (key: unknown): string =>
  own(workLabels, textOf(key).toLowerCase()) ?? (textOf(key) || none)
