import type { ClueSource } from './api/tracks'

/** Seconds are left out from one hour on, and whole days are dropped. */
export function dayDurationText(total: unknown): string {
  const seconds = Math.floor(Number(total)) || 0
  const [h, m, s] = [Math.floor(seconds / 3600) % 24, Math.floor(seconds / 60) % 60, seconds % 60]
  return h > 0 ? `${h}时${m}分` : m > 0 ? `${m}分${s}秒` : `${s}秒`
}

/** How the person became a clue. */
export function knowWaySentence(source: ClueSource | null | undefined): string {
  const time = source?.clueTypeTime?.slice(0, 16) ?? ''
  const sale = source?.saleName ?? ''
  const ways = source?.cognitiveWays?.join('-') ?? '--'
  const sentences: Record<string, string | undefined> = {
    1: `${time}通过员工【${sale}】分享的${ways} 成为潜客`,
    2: `${time}通过潜客【${sale}】 转发的${ways} ${source?.pageName ? `《 ${source.pageName}》` : ''} 成为潜客`,
    3: `${time} 通过${ways} 成为潜客`,
    4: `${time}  通过${ways} 添加 【${sale}】 成为潜客`,
    5: `通过自主访问 ${ways} 成为潜客`,
    6: `${time} ${sale}`,
    7: `${time}通过${ways} 【${source?.ruleName ?? ''}】成为潜客`,
  }
  return sentences[source?.clueType ?? ''] ?? ''
}
