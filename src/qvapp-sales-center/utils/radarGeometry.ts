/**
 * Computes the axes of a radar chart, fits labels around it and scales series values to it. The
 * axis index ties everything together: the same position in the dimensions, the angles, the labels
 * and the series values means the same axis. Label layout uses the default chart size, and its
 * boxes are then the input for finding the label near a point.
 */
export interface Point {
  x: number
  y: number
}
export interface RadarDimension {
  key: string
  label?: string
  maxValue?: number | null
}
export interface RadarSeries {
  key: string
  visible?: boolean
  color?: string
  fillColor?: string
  values: { value?: number | null; hasData?: boolean }[]
}

export const radarSize = { width: 303, height: 268 }
const lineHeight = 16

/** The first axis points up; the others follow clockwise. */
export function radarGeometry(
  dimensionCount: number,
  width = radarSize.width,
  height = radarSize.height,
  labelPadding = 20,
) {
  // Zero, fractions and NaN give null, which layOutLabels turns into an empty list.
  if (!Number.isInteger(dimensionCount) || dimensionCount < 1) return null
  // With the default size this gives the center (151.5, 142) and a radius of 268 / 2 - 38 = 96.
  const center = { x: width / 2, y: height / 2 + 8 }
  const radius = Math.min(width, height) / 2 - 38
  const angles = Array.from(
    { length: dimensionCount },
    (_, axis) => (2 * Math.PI * axis) / dimensionCount - Math.PI / 2,
  )
  const pointAt = (axis: number, ratio: number, length = radius): Point => ({
    x: center.x + Math.cos(angles[axis]) * ratio * length,
    y: center.y + Math.sin(angles[axis]) * ratio * length,
  })
  // Labels near the vertical are centered on their anchor; the others start or end there, so that
  // they extend away from the chart.
  const labels = angles.map((angle, axis) => ({
    ...pointAt(axis, 1, radius + labelPadding),
    align: Math.cos(angle) > 0.25 ? 'left' : Math.cos(angle) < -0.25 ? 'right' : 'center',
  }))
  return { center, radius, pointAt, vertices: angles.map((_, axis) => pointAt(axis, 1)), labels }
}

export function layOutLabels(dimensions: RadarDimension[]) {
  const count = dimensions.length
  // The more axes, the fewer characters a label keeps: 6 for six axes, 4 for seven, 2 for
  // thirteen.
  const most = count <= 6 ? 6 : count <= 8 ? 4 : count <= 12 ? 3 : count <= 20 ? 2 : 1
  return (radarGeometry(count)?.labels ?? []).map(({ align, ...anchor }, axis) => {
    const fullLabel = dimensions[axis].label || '--'
    const characters = [...fullLabel]
    const truncated = characters.length > most
    // The u flag keeps surrogate pairs whole and the s flag lets line breaks match. The text is
    // never empty, so there is always a match. The ellipsis counts toward the four characters of a
    // line.
    const lines = (truncated ? `${characters.slice(0, most).join('')}…` : fullLabel).match(/.{1,4}/gsu)!
    // Estimates the width without measuring: 12 for code points above 255, otherwise 6. Four
    // Chinese characters make 48.
    const width = Math.max(
      ...lines.map(line => [...line].reduce((sum, one) => sum + (one.codePointAt(0)! > 255 ? 12 : 6), 0)),
    )
    // The part of the width left of the anchor; adding it back to the clamped left edge gives the
    // x for the chosen alignment.
    const before = align === 'left' ? 0 : align === 'right' ? width : width / 2
    const left = Math.min(radarSize.width - width - 2, Math.max(2, anchor.x - before))
    // This is the middle of the first line, so both limits allow for half a line height plus a
    // margin of 2.
    const firstLineY = Math.min(
      radarSize.height - (lines.length - 0.5) * lineHeight - 2,
      Math.max(lineHeight / 2 + 2, anchor.y - ((lines.length - 1) * lineHeight) / 2),
    )
    const height = lineHeight * lines.length
    const top = firstLineY - 8
    return {
      align,
      fullLabel,
      truncated,
      lines,
      lineHeight,
      x: left + before,
      firstLineY,
      left,
      top,
      width,
      height,
      centerX: left + width / 2,
      centerY: top + height / 2,
    }
  })
}

/** The full text of the nearest shortened label within 10 px of the point. */
export function labelAt(labels: ReturnType<typeof layOutLabels>, { x, y }: Point): string {
  const distance = (label: (typeof labels)[number]) => (label.centerX - x) ** 2 + (label.centerY - y) ** 2
  const near = labels.filter(
    label =>
      label.truncated &&
      Math.abs(label.centerX - x) <= label.width / 2 + 10 &&
      Math.abs(label.centerY - y) <= label.height / 2 + 10,
  )
  return near.sort((a, b) => distance(a) - distance(b))[0]?.fullLabel ?? ''
}

export const seriesRatios = (series: RadarSeries, dimensions: RadarDimension[]) =>
  dimensions.map(({ maxValue }, axis) => {
    const { value, hasData } = series.values[axis] ?? {}
    // Number(null) would be 0, so a missing value has to become NaN to end up as null and not as a
    // point in the center.
    const ratio = Number(value ?? NaN) / Number(maxValue)
    return hasData && Number(maxValue) > 0 && Number.isFinite(ratio) ? Math.min(1, Math.max(0, ratio)) : null
  })
