import { reactive } from 'vue'
import { loadAnalysisPreview, type PreviewGroupInfo } from '../bind/analysisPreview'

/** State of `PreviewVisitAnalysis` for one visit. */
export function useModelChoice() {
  const choice = reactive({
    visible: false,
    values: [] as string[],
    groupInfo: { title: '选择模型并重新分析', list: [] } as PreviewGroupInfo,
    /** Preselects the visit's models, except those of one category. Returns whether the server sent the visit. */
    async prefill(visitId: string, exceptCategory?: number): Promise<boolean> {
      const { values, groupInfo, hasVisits } = await loadAnalysisPreview([visitId], exceptCategory)
      Object.assign(choice, { values: values.map(String), groupInfo })
      return hasVisits
    },
    setPreviewVisitAnalysisVal(ids: readonly unknown[]): void {
      choice.values = ids.map(String)
    },
  })
  return choice
}
