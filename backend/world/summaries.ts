import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Customer, customers } from './customers'
import { type Recording, recordings } from './recordings'
import { type TalkName, talks } from './talks'
import { type Template, templates } from './templates'
import { msOf } from './time'
import { visits } from './visits'

/** What the AI has written of a recording or a customer by one template. */
export interface Summary {
  id: string
  /** The recording, or the customer's `vorId`. */
  bizId: string
  templateId: string
  question: string
  questionUserId: string
  questionUserName: string
  questionTime: number
  reply: string
  /** 0 being written, 1 written, -1 failed. */
  status: 0 | 1 | -1
  /** Votes by user: 1 likes the summary, -1 does not. */
  votes: Map<string, 1 | -1>
  pinnedAt: number
  /** So many more runs end half-way. */
  breaks: number
}

const all = new Map<string, Summary>()
const byBiz = new Map<string, Summary[]>()

/** Written by hand for each talk, as the sound gives them. */
const written = new Map<TalkName, Map<string, string>>()
function textsOf(talk: TalkName) {
  const known = written.get(talk)
  if (known) return known
  const texts = new Map<string, string>()
  const path = join(import.meta.dirname, '../assets/summaries', `${talk}.md`)
  const file = existsSync(path) ? readFileSync(path, 'utf8') : ''
  for (const [, part, text] of file.matchAll(/^=== (\w+)\n([\s\S]*?)(?=^=== |(?![\s\S]))/gm))
    texts.set(part, text.trim())
  written.set(talk, texts)
  return texts
}

const listed = (title: string, items: string[]) =>
  items.length ? [`## ${title}`, ...items.map(item => `- ${item}`)].join('\n') : ''

/** For a template that no text was written for. */
function shortText(talk: TalkName) {
  const { summary, needs, objections, next } = talks.get(talk)
  return [summary, listed('需求', needs), listed('顾虑', objections), listed('下一步', next)]
    .filter(Boolean)
    .join('\n\n')
}

/** A value of the profile, which the customer's page opens at a tap. */
function marked({ estateId, profile }: Customer, code: string) {
  const field = customers.profileFields(estateId).find(one => one.code === code)
  const link = JSON.stringify({ fieldId: field?.fieldId })
  return field && profile[code] ? [`<span md-click dataset="${link}">${profile[code]}</span>`] : []
}

function overview(customer: Customer, part: Template['part']) {
  const talked = visits
    .ofCustomer(customer.vorId)
    .flatMap(visit =>
      recordings.ofVisit(visit.id).map(({ talk }) => ({ visit, talk: talk && talks.get(talk) })),
    )
    .filter(({ talk }) => talk?.summary)
  const last = talked.at(-1)?.talk
  if (!last) return ''
  if (part === 'plan')
    return [listed('离成交还差什么', last.objections), listed('下一步', last.next)].join('\n\n')
  return [
    `## 客户现状\n${customer.describe || last.summary}`,
    listed(
      '历次到访',
      talked.map(({ visit, talk }) => `**${visit.startTime.slice(5, 10)}** ${talk!.title}`),
    ),
    listed('关注', [...marked(customer, 'focus'), ...last.needs]),
    listed('顾虑', last.objections),
  ]
    .filter(Boolean)
    .join('\n\n')
}

const moment = /(（|^- )(\d\d):(\d\d)(?=）| )/

/** The moments that a summary names, by the clock of a recording that may hold only a part of the talk. */
function withMoments(text: string, recording: Recording) {
  const lines = recordings.lines(recording)
  return text
    .split('\n')
    .flatMap(row => {
      const [found, before, minutes, seconds] = moment.exec(row) ?? []
      if (!found) return row
      const at = (Number(minutes) * 60 + Number(seconds)) * 1000 - (recording.cutFrom ?? 0)
      const isHeard = lines.some(({ beginTime }) => Math.abs(beginTime - at) < 1500)
      return isHeard ? row.replace(found, before + new Date(at).toISOString().slice(14, 19)) : []
    })
    .join('\n')
}

/** Of two people who were received together. */
const together = `## 一句话结论
甘棠和甘泽各看各的：姐姐预算明确，弟弟还在比较。

## 两位客户
| 项目 | 甘棠 | 甘泽 |
| --- | --- | --- |
| 预算 |  | 260 万以内 |
| 户型 | 三房 | 两房 |
| 付款 | 一次性 |  |
| 关注 |  | 地铁、交付时间 |`
const byHand: Record<string, string | undefined> = { '701900081 reception': together }

function partText(bizId: string, part: Template['part']): string {
  const known = byHand[`${bizId} ${part}`]
  if (known) return known
  const recording = recordings.find(bizId)
  if (recording?.talk)
    return withMoments(textsOf(recording.talk).get(part) ?? shortText(recording.talk), recording)
  const customer = customers.find(bizId)
  return customer ? overview(customer, part) : ''
}

const find = (id: unknown) => all.get(String(id))

function add(bizId: string, template: Template, more: Partial<Summary> = {}): Summary {
  const summary: Summary = {
    // Each template has one summary, so links to sample summaries stay valid.
    id: `42${bizId.slice(1)}${template.id.slice(-2)}`,
    bizId,
    templateId: template.id,
    question: template.templateName,
    questionUserId: '',
    questionUserName: '',
    questionTime: Date.now(),
    reply: '',
    status: 0,
    votes: new Map(),
    pinnedAt: 0,
    breaks: 0,
    ...more,
  }
  all.set(summary.id, summary)
  byBiz.set(bizId, [...(byBiz.get(bizId) ?? []), summary])
  return summary
}

export const summaries = {
  add,
  find,
  /** The pinned first; undefined when nothing has run on it yet. */
  of: (bizId: string) => byBiz.get(bizId)?.toSorted((a, b) => b.pinnedAt - a.pinnedAt),
  remove(summary: Summary) {
    all.delete(summary.id)
    byBiz.set(
      summary.bizId,
      byBiz.get(summary.bizId)!.filter(one => one !== summary),
    )
  },
  /** The record has changed: it is summed up anew. */
  forget(bizId: string) {
    for (const { id } of byBiz.get(bizId) ?? []) all.delete(id)
    byBiz.delete(bizId)
  },
  /** What the model makes of it; empty when nothing is said. */
  textFor: (bizId: string, templateId: string) =>
    partText(bizId, templates.find(({ id }) => id === templateId)?.part ?? 'reception'),
  partText,
  /** The time at which the first ones were written. */
  beganAt: (bizId: string) => {
    const recording = recordings.find(bizId)
    return recording ? msOf(recording.endTime) + 90_000 : Date.now()
  },
}

customers.onMerge((_from, into) => summaries.forget(into.vorId))
