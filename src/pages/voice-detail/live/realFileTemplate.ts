import { fetchTemplateList, type SummaryTemplate } from '@/api/template-api'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'

/** Templates of this kind write the real-time record of a reception. */
export const realFileSummary = 'real-file-summary'

export const findRealFileTemplate = (templates: readonly SummaryTemplate[]) =>
  templates.find(({ level2Type }) => [level2Type].flat().includes(realFileSummary))

/** The template by which the steps of a reception are written; custom ones come first. */
export async function fetchRealFileSummaryTemplate(virtualId: string) {
  const request = () => fetchTemplateList({ dataSource: 'logic', bizId: virtualId }, { isShowToast: 'none' })
  try {
    const { data } = await masked('加载中', request, { taps: true })
    return findRealFileTemplate([...(data.customTemplateList ?? []), ...(data.generalTemplateList ?? [])])
  } catch (error) {
    reportError('real-time template', error)
    showToast(failureText(error, '获取实时记录模板失败'))
  }
}
