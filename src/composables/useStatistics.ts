/** Reports when a page is shown and left. The page host runs it for every page. */
import { onPageHide, onPageShow, onPageUnload, usePage } from '@/platform/pages'
import { getPageTitleByRoute, statistics } from '@/utils/statistics'

export function useStatistics() {
  const { route } = usePage().entry
  const getPageTitle = () => getPageTitleByRoute(route)
  onPageShow(() => statistics.pageStart(`/${route}`, getPageTitle()))
  onPageHide(() => statistics.pageEnd())
  onPageUnload(() => statistics.pageEnd())
  return {
    getPageTitle,
    trackEvent: statistics.trackEvent.bind(statistics),
    getPagePath: statistics.getPagePath.bind(statistics),
    getStatisticsDebugInfo: statistics.getDebugInfo.bind(statistics),
  }
}
