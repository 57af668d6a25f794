import { fetchTemplateList, type SummaryTemplate } from '@/api/template-api'
import { showLoading, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'

/** Templates of this kind write the real-time record of a reception. */
export const realFileSummary = 'real-file-summary'

export const findRealFileTemplate = (templates: readonly SummaryTemplate[]) =>
  templates.find(({ level2Type }) => [level2Type].flat().includes(realFileSummary))

/** The template by which the steps of a reception are written; custom ones come first. */
export async function fetchRealFileSummaryTemplate(virtualId: string) {
  const hide = showLoading({ title: '加载中' })
  try {
    const { data } = await fetchTemplateList(
      { dataSource: 'logic', bizId: virtualId },
      { isShowToast: 'none' },
    )
    hide()
    return findRealFileTemplate([...(data.customTemplateList ?? []), ...(data.generalTemplateList ?? [])])
  } catch (error) {
    reportError('real-time template', error)
    hide()
    showToast(failureText(error, '获取实时记录模板失败'))
  }
}
