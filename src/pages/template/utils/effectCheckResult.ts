import { isRecord, parseJsonObject, type LooseRecord } from '@/utils/looseFields'
import { readLooseJson } from '@/utils/looseJson'

/** Scenes whose result is a record instead of prose. */
export const recordScenes = ['customer-intent', 'real-file-summary', 'staff-voice-summary']

const normalizeCustomerIntentJsonText = (text: string) => text.replace(/```(?:json|markdown)?/gi, '').trim()

function readRecord(text: string): unknown {
  try {
    return parseJsonObject(text) ?? readLooseJson(text)
  } catch {
    return undefined
  }
}

/** The record in a model's answer, which may be fenced, surrounded by prose or sloppy JSON. */
export function parseResultJsonObject(raw: string): LooseRecord | undefined {
  const text = normalizeCustomerIntentJsonText(raw)
  if (!text) return undefined
  const fenced = /```(?:json|markdown)?([\s\S]*?)```/i.exec(raw)?.[1].trim() ?? ''
  const braced = text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1)
  return [fenced, text, braced].map(readRecord).find(isRecord)
}

const fieldNames: Record<string, string | undefined> = {
  intentLevel: '意向等级',
  level: '等级',
  reason: '判断依据',
  summary: '总结',
  suggestion: '建议',
}

/** Models also name fields in Chinese; other unknown names mean nothing to a reader. */
const labelOf = (key: string) => fieldNames[key] ?? (/\p{Script=Han}/u.test(key) ? key : undefined)

/** A record as a nested markdown list. */
export function resultMarkdown(value: unknown, indent = ''): string {
  return Object.entries(value as object)
    .filter(([, member]) => member != null && member !== '')
    .map(([key, member]) => {
      const name = labelOf(key)
      const label = name ? `**${name}**：` : ''
      if (typeof member !== 'object') return `${indent}- ${label}${member}`
      return name
        ? `${indent}- ${label}\n${resultMarkdown(member, `${indent}  `)}`
        : resultMarkdown(member, indent)
    })
    .filter(Boolean)
    .join('\n')
}
