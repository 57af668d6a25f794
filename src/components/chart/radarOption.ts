export interface RadarIndicator {
  name?: string
  /** Shown in place of the name. */
  displayName?: string
  /** A second line, such as "(3/8)". */
  subName?: string
  commentCount?: number
  min?: number
  max?: number
  [field: string]: unknown
}
export interface RadarItem {
  name?: string
  /** One for each indicator, in their order. */
  value?: readonly (number | undefined)[]
  [field: string]: unknown
}

const [accent, grey] = ['#0c5eff', '#bcc4d3']
const longestLine = 6
const mark = (path: string, colour: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24"><path fill="${colour}" d="${path}"/></svg>`,
  )}`
const marks = {
  comment: mark('M4 4h16a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2h-7l-5 4v-4H4a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2z', accent),
  play: mark('M12 2a10 10 0 1 1 0 20 10 10 0 0 1 0-20zm-2 6v8l6-4z', grey),
}

const tail = '__hlv_radar_'
/** Which axis a tapped name belongs to; two may read the same. */
export const axisOfName = (name: string) => Number(new RegExp(`${tail}(\\d+)`).exec(name)?.[1] ?? -1)

const inTwoLines = (text: string) =>
  text.length > longestLine ? `${text.slice(0, longestLine)}\n${text.slice(longestLine)}` : text

/** Several compared on the same scores: the last one stands out. */
export function radarOption(
  items: readonly RadarItem[],
  indicators: readonly RadarIndicator[],
  labelMode?: string,
) {
  const isCompact = labelMode === 'compact'
  const names = indicators.map(({ displayName, name }) => String(displayName || name || ''))
  const details = ({ commentCount = 0, subName }: RadarIndicator) =>
    (Number(commentCount) > 0 ? ' {comment|}' : '') + (subName ? `\n{sub|${subName}} {play|}` : '')
  return {
    // While the polygon grows, its markers would already stand at their places.
    animation: false,
    radar: {
      shape: 'circle',
      radius: isCompact ? '58%' : '60%',
      splitNumber: 6,
      splitArea: { show: false },
      axisLabel: { show: false },
      triggerEvent: true,
      // Points at full marks would cover the figures. Names of two lines have no room for a wider gap.
      axisNameGap: isCompact || names.some(name => name.length > longestLine) ? 9 : 16,
      indicator: indicators.map((indicator, sourceIndex) => {
        const displayName = names[sourceIndex]
        return { ...indicator, displayName, sourceIndex, name: `${displayName}${tail}${sourceIndex}` }
      }),
      axisName: {
        color: '#565f6c',
        fontSize: isCompact ? 12 : 13,
        lineHeight: 17,
        padding: isCompact ? 0 : -5,
        // A tap reports the text as drawn: a piece without text tells the axis.
        formatter: (_: string, { sourceIndex, ...indicator }: RadarIndicator & { sourceIndex: number }) =>
          `${inTwoLines(indicator.displayName!)}${isCompact ? '' : details(indicator)}{${tail}${sourceIndex}|}`,
        rich: {
          sub: { color: '#666f7d', fontSize: 11 },
          comment: { width: 12, height: 12, backgroundColor: { image: marks.comment } },
          play: { width: 12, height: 12, backgroundColor: { image: marks.play } },
        },
      },
    },
    series: [
      {
        type: 'radar',
        data: items.map((item, index) => {
          const isLast = index === items.length - 1
          const color = isLast ? accent : grey
          return {
            ...item,
            symbol: 'circle',
            symbolSize: 6,
            itemStyle: { color: '#fff', borderColor: color, borderWidth: 2 },
            lineStyle: { color, width: 2 },
            areaStyle: { color, opacity: isLast ? 0.12 : 0 },
          }
        }),
      },
    ],
  }
}
