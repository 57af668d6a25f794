/** Tags at the end of a prompt name the data it may read: "[[tq:3:5111|户型手册]]". */
import type { DataSourceEntry } from '@/api/template-records'
import { listOf } from '@/qv-base/http/dataOf'
import { normalizeDataSourceList, uniqueTexts } from './promptSources'

export interface PromptTag {
  refType: number
  refId: string
  name: string
  /** The text between the double brackets. */
  token: string
}

function readTag(token: string): PromptTag[] {
  const [, type, refId, name] = /^tq:(\d+):([^|]*)\|(.+)$/s.exec(token) ?? []
  return name ? [{ refType: Number(type), refId, name, token }] : []
}

/** Scans from the end: a pattern anchored there backtracks badly on a long prompt. */
export function parsePromptTags(prompt?: string | null) {
  let cleanLlm = prompt ?? ''
  const tags: PromptTag[] = []
  for (let rest = cleanLlm.trimEnd(); rest.endsWith(']]'); rest = cleanLlm) {
    const start = rest.lastIndexOf('[[')
    const token = rest.slice(start + 2, -2)
    if (start < 0 || /[[\]]/.test(token)) break
    tags.unshift(...readTag(token))
    cleanLlm = rest.slice(0, start).trimEnd()
  }
  return { cleanLlm, dataSourceList: normalizeDataSourceList(tags) }
}

/** The text of a stored prompt and its sources: the stored list, or else its tags. */
export function readStoredPrompt(llm?: string | null, stored?: unknown[] | null) {
  const { cleanLlm, dataSourceList: tagged } = parsePromptTags(llm)
  if (!listOf(stored).length) return { text: cleanLlm, sources: tagged }
  const sources = normalizeDataSourceList(stored)
  // Without its token, the next save would drop the source's tag.
  for (const source of sources)
    source.token ??= tagged.find(
      ({ refId, name }) => refId && refId === source.refId && name === source.name,
    )?.token
  return { text: cleanLlm, sources }
}

/** Tags that the text already ends with, as after a paste, are written once. */
export function buildSubmitPrompt(text: string, list: DataSourceEntry[]): string {
  const { cleanLlm, dataSourceList: typed } = parsePromptTags(text)
  const tokens = uniqueTexts([...typed, ...list].map(({ token }) => token))
  return tokens.length ? `${cleanLlm}\n${tokens.map(token => `[[${token}]]`).join(' ')}` : text
}
