/*
 * Turns one diagnosis entry into the pieces of a text line: a prefix, a figure with its unit, and
 * an optional comparison with its tone. The kind number picks a label from one of two tables, and
 * that label decides whether the difference reads as a percentage or as a named value.
 */
import { dealStageLabels } from '@/utils/visitLabels'

export interface DiagnosisItem {
  /** A diagnosis kind; these are not the scoring types of the service score. */
  scoringType: number
  score?: number | string | null
  compareDiff?: number | string | null
  rise?: boolean | null
}
/** A label with `named` states a value and compares nothing. */
type Label = [prefix: string, unit: string, named?: { text: string; name(value: any): string }]

const ofReception: Record<number, Label> = {
  3: ['本次接待服务分', '分'],
  6: ['其中接待时间 ', '分钟'],
  4: ['销讲执行率 ', '%'],
  5: ['挖需率 ', '%'],
  7: ['客户互动率 ', '%'],
  8: ['客户破冰值 ', '%'],
}
const ofCustomer: Record<number, Label> = {
  1: ['该客户到访案场', '次', { text: '当前客户', name: stage => dealStageLabels[stage] ?? '' }],
  2: ['AI判断客户意向为', '', { text: '人工核定为', name: level => level || '空' }],
  3: ['客户综合服务分 ', ''],
  6: ['平均接待时间 ', '分钟'],
  4: ['综合销讲执行率 ', '%'],
  5: ['综合挖需率 ', '%'],
  7: ['平均客户互动率 ', '%'],
  8: ['综合客户破冰值 ', '%'],
}

export function diagnosisLine(
  { scoringType, score, compareDiff = null, rise = null }: DiagnosisItem,
  type: number,
) {
  const [prefix, unit, named] = (type === 1 ? ofReception : ofCustomer)[scoringType] ?? ['', '']
  const compared = named?.text ?? `${rise ? '高于' : '低于'}同类客户`
  const hasComparison = rise !== null || compareDiff !== null
  // For example, kind 4 with compareDiff 12 and rise true gives "，高于同类客户" and "12%". Kind 2 of the
  // customer table with compareDiff "B" gives "，人工核定为" and "B ".
  const suffix = compareDiff === null ? '' : named ? ' ' : '%'
  return {
    prefix,
    figure: `${score || '空'} ${unit}`,
    comparison: hasComparison ? `，${compared}` : '',
    difference: hasComparison ? `${named ? named.name(compareDiff) : (compareDiff ?? '')}${suffix}` : '',
    tone: rise === null ? '' : rise ? 'rise' : 'fall',
  }
}
