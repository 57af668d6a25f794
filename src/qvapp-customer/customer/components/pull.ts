/** Pulling the list down a little refreshes it, pulling it further opens the portrait analysis. */
export const pullLimits = {
  refreshStart: 20,
  refreshEnd: 80,
  navigateEnd: 200,
  dampingFactor: 0.8,
  opacityRange: 50,
  /** While the analysis opens. */
  open: 1000,
}

export function pullText(pullHeight: number, showLoading: boolean): string {
  if (showLoading) return '刷新中'
  if (pullHeight >= pullLimits.open) return ''
  if (pullHeight >= pullLimits.navigateEnd) return '松手查看画像分析(当前页)'
  return pullHeight > pullLimits.refreshEnd ? '松手刷新，继续下拉查看画像分析(当前页)' : '下拉刷新'
}

export const pullHeightOf = (travel: number) => Math.max(0, travel) * pullLimits.dampingFactor

export function pullEnd(pullHeight: number): 'navigate' | 'refresh' | 'close' {
  if (pullHeight > pullLimits.navigateEnd) return 'navigate'
  return pullHeight > pullLimits.refreshEnd ? 'refresh' : 'close'
}
