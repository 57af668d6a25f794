import { until } from '@vueuse/core'
import { onScopeDispose } from 'vue'
import type { SummaryTemplate } from '@/api/template-api'
import { getUserInfoSync } from '@/qv-base/utils/store'
import type { RunningTab } from './summaryRules'
import type { SummaryRecord, useSummaryList } from './useSummaryList'

const pause = 1000

function newTab({ id, templateName, questionUserName }: SummaryTemplate): RunningTab {
  const user = getUserInfoSync()
  return {
    id: '',
    templateId: String(id),
    question: templateName,
    questionUserId: String(user.id ?? ''),
    questionUserName: questionUserName || user.name || '',
    reply: '',
    status: 0,
  }
}

/** Runs templates on the record: each has one tab, which a second run writes anew. */
export function useTemplates(
  record: SummaryRecord,
  { tabs, currentIndex, state }: Pick<ReturnType<typeof useSummaryList>, 'tabs' | 'currentIndex' | 'state'>,
  start: (tab: RunningTab, template: SummaryTemplate) => Promise<void>,
) {
  let isGone = false
  onScopeDispose(() => (isGone = true))
  const idOfRecord = () => String(record.bizId || record.vorId)

  /** One after the other, so that they do not start all at once; then they run side by side. */
  async function checkTemplate(chosen: SummaryTemplate | SummaryTemplate[]) {
    const own = idOfRecord()
    // After a reload the list may still be loading, and the new tab joins it.
    await until(state).not.toBe('loading')
    if (isGone || own !== idOfRecord()) return
    const templates = [chosen].flat().filter(({ id }) => id)
    for (const [place, template] of templates.entries()) {
      const known = tabs.value.findIndex(({ templateId }) => String(templateId) === String(template.id))
      const index = known < 0 ? tabs.value.push(newTab(template)) - 1 : known
      tabs.value[index].template = template
      if (place === 0) currentIndex.value = index
      void start(tabs.value[index], template)
      await new Promise(done => setTimeout(done, pause))
      if (isGone || own !== idOfRecord()) return
    }
  }
  const rerun = (tab: RunningTab) =>
    start(tab, tab.template ?? { id: tab.templateId || tab.id, templateName: tab.question })

  /** The template of the tab that stands, to choose from again. */
  function getCurrentTabData(): SummaryTemplate[] {
    const tab = tabs.value.at(currentIndex.value)
    return tab?.templateId ? [{ id: String(tab.templateId), templateName: tab.question }] : []
  }
  return { checkTemplate, rerun, getCurrentTabData }
}
