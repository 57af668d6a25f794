/** What the three content boards ask for and show. */
import { listOf } from '@/qv-base/http/dataOf'
import {
  hourColumnsOption,
  lineOption,
  pairedBarsOption,
  pairLegend,
  visitLines,
} from '@/qvapp-vrz/components/charts/trendOptions'
import type { ContentPanelData, ContentTimeline, VisitFigures } from '@/qvapp-vrz/util/statisticsRecords'
import { formatBigNumber } from '@/qvapp-vrz/util/util'
import { formatDurationShort } from '@/utils/duration'
import { numberOf } from '@/utils/looseFields'
import { aiCardContentMetrics } from '../customer/unionCustomer/dataBoardApi'

/**
 * `BoardKind` comes from these keys. A new kind also needs its own branch in `ownCharts`, whose
 * last return serves whatever is neither 'card' nor 'all'.
 */
export const contentTypes = { all: 'all', sand: 'vr', card: 'business_card' }
export type BoardKind = keyof typeof contentTypes

/**
 * Matched by position with `aiCardContentMetrics`, so the two lists must agree in order and
 * length.
 */
const cardColors = ['rgba(91, 143, 249, 0.85)', 'rgba(90, 216, 166, 0.85)', '#7585A2', '#F7C739', '#FF99C3']
/**
 * Used in rotation: the seventh slice, at index 6, takes the first colour again.
 */
const stayColors = ['#5B8FF9', '#5AD8A6', '#F6BD16', '#FF99C3', '#9270CA', '#6DC8EC']

/**
 * `names` labels the two bars of a pair, visits first and visitors second. A row without a name
 * keeps its place with an empty label.
 */
function bars<Row extends VisitFigures>(rows: Row[], nameOf: (row: Row) => unknown, names: string[]) {
  const pairs = rows.map(row => ({ name: String(nameOf(row) ?? ''), pv: row.visitPv, uv: row.totalVisitors }))
  return { legend: pairLegend(names), option: pairedBarsOption(pairs, names) }
}

function cardRing({ aiCard }: ContentPanelData) {
  // Without card data there are no slices, and the sum in the title starts and ends at 0.
  const slices = (aiCard ? aiCardContentMetrics : []).map(({ name, key }, at) => {
    const value = numberOf(aiCard![key])
    return { name, value, text: `${value}次`, color: cardColors[at] }
  })
  return {
    slices,
    title: formatBigNumber(slices.reduce((sum, one) => sum + one.value, 0)),
    subtitle: '总点击次数',
  }
}

/**
 * The title is the average that the server sent, not a sum of the slices. A missing or zero
 * average shows as '0s'.
 */
const stayRing = ({ singlePeopleStopTimes: stay }: ContentPanelData) => ({
  slices: listOf(stay?.sandTables).map(({ pageTitle, durationTimes }, at) => ({
    name: pageTitle ?? '',
    value: numberOf(durationTimes),
    text: formatDurationShort(durationTimes),
    color: stayColors[at % stayColors.length],
  })),
  title: stay?.peopleStayTime ? formatDurationShort(stay.peopleStayTime) : '0s',
  subtitle: '沙盘人均停留',
})

type Heading = { title: string; subtitle?: string }
interface OwnCharts {
  bars?: { heading: Heading } & ReturnType<typeof bars>
  ring?: { heading: Heading; chart: ReturnType<typeof stayRing> }
}

/**
 * 'card' has only a ring, 'all' only bars, and the remaining kind has both. A chart that doesn't
 * apply is left out of the result.
 */
function ownCharts(
  kind: BoardKind,
  panel: ContentPanelData,
  names?: Record<string, string | undefined> | null,
): OwnCharts {
  if (kind === 'card') return { ring: { heading: { title: '访问详情分析' }, chart: cardRing(panel) } }
  // A row is labelled with the name of its content type, or with the bare code when `names` lacks
  // it.
  if (kind === 'all')
    return {
      bars: {
        heading: { title: '物料访问排行' },
        ...bars(listOf(panel.materialAccess), row => names?.[row.contentType ?? ''] ?? row.contentType, [
          '总访问量',
          '总访问人数',
        ]),
      },
    }
  return {
    bars: {
      heading: { title: '热度分析', subtitle: '访问沙盘各板块的次数和人数分布' },
      ...bars(listOf(panel.singleHeatAnalysis), row => row.pageTitle, ['总次数', '总人数']),
    },
    ring: {
      heading: { title: '人均停留时长', subtitle: '沙盘及单模块人均停留时长排行' },
      chart: stayRing(panel),
    },
  }
}

/** `names` maps content type codes to their names. */
export function buildBoardCharts(
  kind: BoardKind,
  panel: ContentPanelData,
  timeline?: ContentTimeline | null,
  names?: Record<string, string | undefined> | null,
) {
  // The time labels and the values of each line are both mapped from this one list, so they line
  // up by index.
  const points = listOf(panel.lineList)
  const hours = listOf(timeline?.statisticsCharts)
  // `hours` is false, not missing, on boards other than 'all', so test it before using it as a
  // chart option.
  return {
    figures: visitLines.map(({ name, key, color }) => ({
      text: name,
      dot: color,
      value: formatBigNumber(panel.overView?.[key]),
    })),
    trend: lineOption(
      points.map(point => point.timeScale),
      visitLines.map(line => ({ ...line, values: points.map(point => point[line.key]) })),
    ),
    ...ownCharts(kind, panel, names),
    hours:
      kind === 'all' &&
      hourColumnsOption(
        hours.map(hour => hour.timescale),
        hours.map(hour => hour.visit_pv),
      ),
  }
}
