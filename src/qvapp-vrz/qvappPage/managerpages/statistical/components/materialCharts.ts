/*
 * Turns statistics records into what the charts and their captions take. Each function accepts a
 * missing record or missing names and copes with gaps itself, so callers can pass an answer on as
 * it came. Lines and ring slices get their colours here, by position.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { sliceColor } from '@/qvapp-vrz/components/charts/options'
import { lineOption, pairedBarsOption, visitLines } from '@/qvapp-vrz/components/charts/trendOptions'
import type { Id } from '@/qvapp-vrz/util/api/records'
import type { MaterialOverview, SandTableStay } from '@/qvapp-vrz/util/statisticsRecords'
import { formatBigNumber } from '@/qvapp-vrz/util/util'
import { formatDurationShort } from '@/utils/duration'
import { numberOf } from '@/utils/looseFields'

export function materialTrend(record: MaterialOverview = {}) {
  const points = listOf(record.lineChartDataList)
  // Without chart data the totals are left out too, even if the record has them.
  const totals = record.lineChartDataList ? [record.pv, record.uv, record.shareCount, record.saleCount] : []
  // Totals and fields are matched with visitLines by position, so a change of order there has to
  // be made here as well.
  const fields = ['pv', 'uv', 'shareCount', 'sharePeopleCount'] as const
  return {
    figures: visitLines.map(({ name, color }, at) => ({
      text: name,
      dot: color,
      value: formatBigNumber(totals[at]),
    })),
    option: lineOption(
      points.map(point => point.subIndex),
      visitLines.map((line, at) => ({ ...line, values: points.map(point => point[fields[at]]) })),
    ),
  }
}

/** A type without a name shows its code, so that the later bars keep their own names. */
export const materialBars = (
  items: { cmeType?: Id; pv?: number; uv?: number }[],
  names?: Record<string, string | undefined> | null,
) =>
  pairedBarsOption(
    items.map(({ cmeType, pv, uv }) => ({ name: names?.[cmeType ?? ''] ?? String(cmeType ?? ''), pv, uv })),
    ['总访问量', '总访问人数'],
    70 * items.length + 80,
  )

/**
 * Also decides what counts: keys that are not listed here drop out of the ring and its total.
 */
const cardParts: Record<string, string | undefined> = {
  pv: '服务项目',
  videoPv: '视频',
  photoPv: '相册',
  articlePv: '文章',
  vrPv: '微沙盘',
}

export function cardVisitRing(record: Record<string, number> = {}) {
  // Unknown and zero parts go before the colours are given out, so the remaining slices take the
  // colours in turn without a gap.
  const slices = Object.entries(record)
    .filter(([key, value]) => cardParts[key] && numberOf(value))
    .map(([key, value], at) => ({
      name: cardParts[key]!,
      value: Number(value),
      text: `${value}`,
      color: sliceColor(at),
    }))
  // The legend sorts a copy, largest first, because sorting in place would reorder the slices as
  // well. Its entries keep the colours of their slices.
  return {
    slices,
    legend: [...slices].sort((a, b) => b.value - a.value),
    title: formatBigNumber(slices.reduce((sum, slice) => sum + slice.value, 0)),
  }
}

/**
 * A missing or zero total shows as '0s', and a page without a title gets an empty name.
 */
export const sandStayRing = ({ durationTime, pageDetail }: SandTableStay = {}) => ({
  title: durationTime ? formatDurationShort(durationTime) : '0s',
  slices: listOf(pageDetail).map((page, at) => ({
    name: page.pageTitle ?? '',
    value: numberOf(page.durationTime),
    text: formatDurationShort(page.durationTime),
    color: sliceColor(at),
  })),
})
