/*
 * Turns the data of a visit's detail into what its cards show, and a failed re-analysis into a
 * message. Nothing here sends a request or keeps state. The card type decides which list of the
 * content becomes rows and where the header count comes from; a failure is sorted by its code
 * first, then by whether the server answered at all.
 */
import { matchesOf, type HitMatch } from '@/components/recording/hits/passages'
import { isUnanswered } from '@/qv-base/http/failure'
import { sameId } from '@/utils/ids'
import type { CardContent, SceneArea, SpeechTag, VisitFacts } from './api'

/** The storage key under which an opener hands the bound recordings to the binding page. */
export const boundAudiosKey = 'visitBoundAudios'

export const cardTitles: Record<string, string> = {
  risk: '风控',
  analyze: '销讲分析',
  portrait: '客户画像',
  demand: '需求挖掘',
  label: '客户标签',
  scene: '销讲动线',
}

export const taskStatusTexts: Record<number, string> = {
  [-1]: '分析失败',
  0: '待分析',
  1: '分析中',
  2: '分析完成',
}

export const modelLabel = (model?: { modelName?: string; versionNoText?: string }) =>
  (model?.modelName ?? '') + (model?.versionNoText ?? '')

/**
 * With no visit loaded the list is just [undefined], so the result rests on what sameId makes of a
 * missing id.
 */
export const isSaleOf = (visit: VisitFacts | null | undefined, userId: unknown) =>
  [visit?.majorSaleUser, ...(visit?.minorSaleUsers ?? [])].some(user => sameId(user?.id, userId))

export interface CardRow {
  title?: string
  subTitle: string
  total?: number
  matches: HitMatch[]
}
const tagRow = (tag: SpeechTag): CardRow => ({ title: tag.speechName, subTitle: '', matches: matchesOf(tag) })

/** The rows and the header count of a risk, analysis, portrait or demand card. */
export function cardRecord(type: string | undefined, data: CardContent): { list: CardRow[]; total?: number } {
  if (type === 'analyze') {
    // The rate is a fraction: 0.256 reads 26%, and a missing or non-numeric rate reads 0%.
    const list = (data.dimensionReaches ?? []).map(({ name, count, rate }) => ({
      title: name,
      subTitle: `执行率：${Math.round((Number(rate) || 0) * 100)}%`,
      total: count || 0,
      matches: [],
    }))
    // Left without a total, as the counts stand in the rows.
    return { list }
  }
  if (type === 'portrait') {
    const list = (data.dimensionTags ?? []).map(({ dimensionName, speechTags }) => ({
      title: dimensionName,
      subTitle: (speechTags ?? []).map(({ speechName }) => speechName).join('、'),
      matches: (speechTags ?? []).flatMap(matchesOf),
    }))
    return { list, total: list.length }
  }
  const list = (data.tags ?? []).map(tagRow)
  // A demand card counts by the server's match, 0 when absent, and not by its rows.
  return { list, total: type === 'demand' ? data.match || 0 : list.length }
}

/** In px; every speech of the area's fullest cell takes 40. */
export const areaHeight = ({ dimension }: SceneArea) =>
  40 * Math.max(1, ...(dimension ?? []).map(({ speech }) => speech?.length ?? 0))

const notAccepted = '服务未返回受理结果，请稍后重试'

/** Empty for an expired session, which the HTTP layer handles. */
export function resolveAnalyzeSubmitError(failure: any): string {
  // Compared as text, so that 401 and '401' both count.
  if (String(failure?.code) === '401') return ''
  // A missing errMsg becomes the text 'undefined' and so ends in the network message.
  if (isUnanswered(failure))
    return String(failure.data?.errMsg).includes('timeout')
      ? '请求超时，请检查网络后重试'
      : '网络异常，请检查网络后重试'
  return failure?.msg ? `提交失败：${failure.msg}` : notAccepted
}
