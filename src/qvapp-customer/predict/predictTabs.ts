import type { PredictSection } from './api'

export interface PredictTab {
  key: 'feature' | 'strategy' | 'speech' | 'portrait'
  label: string
  content: PredictSection[]
}

const kinds = [
  { key: 'feature', label: '客群特征', titles: ['客群特征描述', '重要关注点'] },
  { key: 'strategy', label: '策略建议', titles: ['接访策略建议'] },
  { key: 'speech', label: '推荐话术', titles: ['必讲话术推荐', '销讲金句推荐'] },
  { key: 'portrait', label: '预测画像', titles: [] },
] as const

export function predictTabs(
  categoryName: string | undefined,
  canView: boolean,
  details: PredictSection[],
): PredictTab[] {
  const isClear = categoryName !== '暂无明确类型'
  const offered = { feature: isClear, strategy: isClear, speech: true, portrait: canView }
  return kinds
    .filter(({ key }) => offered[key])
    .map(({ key, label, titles }) => ({
      key,
      label,
      content: details.filter(({ title, contents }) => contents?.length && titles.some(one => one === title)),
    }))
}

/** Where the tab header scrolls to for the tab at `index`. */
export function tabScroll(
  index: number,
  count: number,
  strip: { scrollLeft: number; visibleWidth: number; contentWidth: number },
) {
  const { scrollLeft, visibleWidth, contentWidth } = strip
  const room = contentWidth - visibleWidth
  if (room <= 0 || index <= 1) return 0
  if (count > 3 && index >= count - 3) return room
  const left = (index * contentWidth) / count
  if (left >= scrollLeft + 0.25 * visibleWidth && left <= scrollLeft + 0.75 * visibleWidth) return scrollLeft
  const target = left - visibleWidth / 2
  return Math.abs(target - scrollLeft) < (0.75 * contentWidth) / count
    ? scrollLeft
    : Math.min(room, Math.max(0, target))
}

/** The rounding first keeps 0.29 from reading as 28. */
export const credencePercent = (credence: number) => Math.floor(Number((credence * 100).toFixed(6)))
