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

/** A record as a nested markdown list. */
export function resultMarkdown(value: unknown, indent = ''): string {
  const isList = Array.isArray(value)
  return Object.entries(value as object)
    .filter(([, member]) => member != null && member !== '')
    .map(([key, member]) => {
      const label = isList ? '' : `**${fieldNames[key] ?? key}**：`
      if (typeof member !== 'object') return `${indent}- ${label}${member}`
      return isList
        ? resultMarkdown(member, indent)
        : `${indent}- ${label}\n${resultMarkdown(member, `${indent}  `)}`
    })
    .join('\n')
}
