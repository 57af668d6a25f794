interface Strip {
  scrollLeft: number
  visibleWidth: number
  contentWidth: number
}

/** The strip rests at its ends for the outer tabs, and moves for the others only when they leave its middle half. */
export function scrollToSelectedTab(index: number, tabCount: number, strip: Strip): number {
  const { scrollLeft, visibleWidth, contentWidth } = strip
  const maxScroll = Math.max(0, contentWidth - visibleWidth)
  if (index <= 1) return 0
  if (tabCount > 3 && index >= tabCount - 3) return maxScroll
  const tabWidth = contentWidth / tabCount
  const position = index * tabWidth
  const isInMiddle =
    position >= scrollLeft + visibleWidth * 0.25 && position <= scrollLeft + visibleWidth * 0.75
  const target = position - visibleWidth / 2
  if (isInMiddle || Math.abs(target - scrollLeft) < tabWidth * 0.75) return scrollLeft
  return Math.min(maxScroll, Math.max(0, target))
}
