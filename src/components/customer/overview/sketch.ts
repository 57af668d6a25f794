import type { CustomerSketch } from '@/api/customerSketchApi'
import { reportError } from '@/platform/log'
import { textOf } from '@/utils/looseFields'

export interface SketchField {
  fieldId?: string | number
  value?: string | null
}

/** Unmarks the values that no longer match the customer's profile, so that they stay readable but cannot be tapped. */
export function filterFieldList(sketch: string, fieldList: readonly SketchField[]): string {
  if (!fieldList.length) return sketch
  return sketch.replace(
    /<span\b([^>]*\bmd-click\b[^>]*)>(.*?)<\/span>/gs,
    (mark, attributes: string, text: string) => {
      try {
        const { fieldId } = JSON.parse(
          attributes.match(/dataset=["']?(\{.*\})/s)![1].replaceAll('&quot;', '"'),
        )
        const matches = fieldList.some(
          field => String(field.fieldId) === String(fieldId) && textOf(field.value).includes(text),
        )
        return matches ? mark : text
      } catch (error) {
        reportError('marked text', error)
        return text
      }
    },
  )
}

export const sketchOf = (answer?: CustomerSketch | null) => answer?.highlightingSketch || answer?.sketch || ''
export const hasSketchFailed = (sketch: string) => sketch.includes('白描分析失败')

/** Splits each line after its first full-width colon; the head is shown in bold. */
export const headedLines = (sketch: string) =>
  sketch
    .replaceAll('**', '')
    .split('\n')
    .map(line => {
      const end = line.indexOf('：') + 1
      return { head: line.slice(0, end), rest: line.slice(end) }
    })
