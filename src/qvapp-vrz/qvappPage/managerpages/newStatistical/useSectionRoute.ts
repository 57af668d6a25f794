/*
 * Keeps the scope and section on show and moves between them in two ways. On the root page a tab
 * tap only changes `wanted`, from which scope, tab list and current tab are computed. On a child
 * page, and for jumps, navigateToSection opens, replaces or leaves a page instead. The choices
 * travel in the URL as `state`, beside the root's scope and section, so that a child knows what
 * lies beneath it.
 */
import { computed, ref } from 'vue'
import { goBack, openPage, pageUrl, type Query, queryText, replacePage } from '@/platform/pages'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { statRoot } from './helpers/detailNavigation'
import { askReportDetailAccess } from './helpers/reportDetailAccess'
import { todayPeriod } from './helpers/statPeriod'
import {
  channelTabList,
  type DataScope,
  getPrimaryTabList,
  getProjectTabList,
  jumpPages,
} from './helpers/tabs'
import type { StatChoices } from './useStatChoices'

interface Place {
  scope: DataScope
  section: string
}

const isSamePlace = (a: Place, b: Place) => a.scope === b.scope && a.section === b.section

/** The scope and section on show. A jump opens at most one child copy of the page, so that back returns to the root. */
export function useSectionRoute(query: Query, choices: StatChoices) {
  const scopeIn = (key: string): DataScope => (queryText(query, key) === 'channel' ? 'channel' : 'project')
  const { roleCode } = getCurrentIdsSync()
  const tabsOf = (scope: DataScope) => (scope === 'channel' ? channelTabList : getProjectTabList(roleCode))

  // Undefined until the access question is answered; the tab list is computed anew when the answer
  // arrives.
  const hasChannelAuth = ref<boolean>()
  void askReportDetailAccess().then(isGranted => (hasChannelAuth.value = isGranted))
  const primaryTabList = computed(() => getPrimaryTabList(roleCode, hasChannelAuth.value))

  const wanted = ref<Place>({ scope: scopeIn('scope'), section: queryText(query, 'section') })
  // `wanted` keeps what was asked for. A channel scope whose tab is not listed yet shows as
  // 'project' and takes effect once the tab appears.
  const scope = computed(() =>
    primaryTabList.value.some(tab => tab.value === wanted.value.scope) ? wanted.value.scope : 'project',
  )
  const tabList = computed(() => tabsOf(scope.value))
  // An empty or unknown section shows the first tab.
  const currentTab = computed(
    () => tabList.value.find(tab => tab.id === wanted.value.section) ?? tabList.value[0],
  )

  const isChild = queryText(query, 'routeLayer') === 'child'
  const root = {
    scope: scopeIn('rootScope'),
    section: queryText(query, 'rootSection') || wanted.value.section,
  }

  // The overrides are spread last, so a date given there replaces the chosen one. `below` names
  // the section of the root page.
  const createSectionUrl = (target: Place, overrides: object, routeLayer: string, below: Place) =>
    pageUrl(`${statRoot}/index`, {
      ...target,
      state: { ...choices.routeState, ...overrides },
      routeLayer,
      rootScope: below.scope,
      rootSection: below.section,
    })

  let routeNavigating = false
  async function navigateToSection(target: Place, overrides = {}) {
    const shown = { scope: scope.value, section: currentTab.value.id }
    if (routeNavigating || isSamePlace(target, shown)) return
    routeNavigating = true
    const atOnce = { animation: 'none', duration: 1 } as const
    if (!isChild) {
      // If the child page cannot be opened, the target takes the root's place and becomes the new
      // root.
      const { ok } = await openPage(createSectionUrl(target, overrides, 'child', shown), atOnce)
      if (!ok) await replacePage(createSectionUrl(target, overrides, 'root', target))
    } else if (!isSamePlace(target, root) || !(await goBack(1, atOnce)).ok) {
      // A child that a reload left without its root shows the root's section itself.
      await replacePage(
        createSectionUrl(target, overrides, isSamePlace(target, root) ? 'root' : 'child', root),
      )
    }
    routeNavigating = false
  }

  function handlePrimaryTab(next: DataScope) {
    if (next === scope.value) return
    const target = { scope: next, section: tabsOf(next)[0].id }
    // Entering the channel scope sets the period to today; going back to 'project' leaves it
    // alone. A child passes the date on in the URL, the root sets it directly.
    const overrides = next === 'channel' ? { date: todayPeriod() } : {}
    if (isChild) return navigateToSection(target, overrides)
    wanted.value = target
    if (overrides.date) choices.selectDate = overrides.date
  }

  function handleSectionTab(section: string) {
    const target = { scope: scope.value, section }
    if (isChild) return navigateToSection(target)
    wanted.value = target
  }

  function jumpFn(jumpType: string) {
    // The check on `one.page` keeps an unknown jump type, which looks up as undefined, from
    // matching a tab that has no page. Such a jump does nothing.
    const tab = tabList.value.find(one => one.page && one.page === jumpPages[jumpType])
    if (tab) return navigateToSection({ scope: scope.value, section: tab.id })
  }

  return { isChild, scope, primaryTabList, tabList, currentTab, handlePrimaryTab, handleSectionTab, jumpFn }
}
