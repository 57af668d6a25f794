import { reactive } from 'vue'
import { visitDetailInfo } from '@/api/visitor-order'
import type { PreviewGroupInfo } from '../bind/analysisPreview'

export const modelChoiceHint = '请选择模型并进行重新分析来访单'

/** State of `PreviewVisitAnalysis` for one visit. */
export function useModelChoice() {
  const choice = reactive({
    visible: false,
    values: [] as string[],
    groupInfo: { title: '选择模型并重新分析', list: [] } as PreviewGroupInfo,
    /** Preselects the visit's models, except those of one category. Returns whether the server sent the visit. */
    async prefill(visitId: string, exceptCategory?: number): Promise<boolean> {
      const response = await visitDetailInfo([visitId]).catch(error => console.warn('visit models', error))
      const rows = response?.data ?? []
      choice.values = rows
        .flatMap(row => row.analyzeModels ?? [])
        .filter(model => Number(model.modelCategory) !== exceptCategory)
        .map(model => String(model.modelId))
      choice.groupInfo.list = [
        { text: modelChoiceHint, cardInfos: rows.flatMap(row => row.customerInfoVO ?? []) },
      ]
      return rows.length > 0
    },
    setPreviewVisitAnalysisVal(ids: readonly unknown[]): void {
      choice.values = ids.map(String)
    },
  })
  return choice
}
