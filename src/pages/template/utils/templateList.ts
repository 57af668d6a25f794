/** Rules of the template centre's list. */
import { isCustomTemplate, type SummaryTemplate, type TemplateLists } from '@/api/template-api'
import { TemplateDraftStatus } from '@/api/template-records'
import { pageUrl } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { formatDate, formatRecentTime } from '@/utils/date'

declare module '@/platform/events' {
  interface Events {
    /** A template was published or deleted, or its draft was. */
    templatesChanged: undefined
  }
}

/**
 * `level2Type` may be one code or a list of them; wrapping and flattening lets both be searched
 * alike.
 */
const hasScene = ({ level2Type }: SummaryTemplate, sceneCode: string) =>
  [level2Type].flat().includes(sceneCode)

/**
 * An empty scene code keeps all templates. Those of the custom list are marked `isCustom: 1`, so
 * that a template taken out of its list can still be told apart.
 */
export function readTemplateLists(data: Partial<TemplateLists> | null, sceneCode: string) {
  const kept = (list?: SummaryTemplate[]) =>
    listOf(list).filter(one => !sceneCode || hasScene(one, sceneCode))
  return {
    customTemplateList: kept(data?.customTemplateList).map((one): SummaryTemplate => ({
      ...one,
      isCustom: 1,
    })),
    generalTemplateList: kept(data?.generalTemplateList),
    filterOptions: [{ name: '全部', value: '' }, ...listOf(data?.level1List)],
  }
}

/** Where a card leads in the centre: to its effect check once one has run, else to the editor. */
export function templateRoute(template: SummaryTemplate, isManager: boolean) {
  const { id, draftStatus, level1Type } = template
  const isCustom = isCustomTemplate(template)
  const isCanSupport = isManager || isCustom
  const isStaff = level1Type === 'staff' || hasScene(template, 'staff-comprehensive-summary')
  // A staff template that the user can't support stays with the editor, whatever its status. A
  // missing status becomes NaN, which fails the comparison and leads there too.
  if (Number(draftStatus) > TemplateDraftStatus.unpublished && (isCanSupport || !isStaff))
    return pageUrl('/pages/template/effect-check', { id, isCustom })
  return pageUrl('/pages/template/edit', { id, type: isCustom ? '' : 'general', isCanSupport })
}

/**
 * Prefers the publishing time to that of the last update. The year is added only to a text with a
 * slash; other wording from an earlier year stays as it is.
 */
export function templateTimeText({ lastPublishTime, updateTime }: SummaryTemplate) {
  const time = lastPublishTime || updateTime
  const isEarlierYear = formatDate(time, 'YYYY') !== formatDate(Date.now(), 'YYYY')
  const text = formatRecentTime(time)
  return isEarlierYear && text.includes('/') ? formatDate(time, 'YYYY/MM/DD') : text
}
