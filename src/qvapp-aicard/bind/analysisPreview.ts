/*
 * Loads the details of visits and shapes them into one selectable group of cards, with the model
 * ids used before as preselected values.
 */
import { visitDetailInfo, type PreviewVisitCard, type VisitAnalysisInfo } from '@/api/visitor-order'
import { reportError } from '@/platform/log'

export interface PreviewGroupInfo {
  title?: string
  list?: { text?: string; cardInfos?: PreviewVisitCard[] | null; [field: string]: unknown }[]
}

export const communicationCategory = 6
export const modelChoiceHint = '请选择模型并进行重新分析来访单'

/** The visits to analyse again, and the models that analysed them before. Empty when the request fails. */
export async function loadAnalysisPreview(visitIds: readonly string[], exceptCategory?: number) {
  // Stays empty when the request fails: the error is reported, and the caller sees `hasVisits`
  // false instead of an exception.
  let visits: VisitAnalysisInfo[] = []
  try {
    visits = (await visitDetailInfo(visitIds)).data ?? []
  } catch (error) {
    reportError('visit details', error)
  }
  // Without `exceptCategory` nothing is filtered out, as a number never equals undefined. A model
  // used by two visits appears twice.
  const values = visits
    .flatMap(visit => visit.analyzeModels ?? [])
    .filter(model => Number(model.modelCategory) !== exceptCategory)
    .map(model => model.modelId)
  const cardInfos = visits.flatMap(visit => visit.customerInfoVO ?? [])
  const groupInfo: PreviewGroupInfo = {
    title: '选择模型并重新分析',
    list: [{ text: modelChoiceHint, cardInfos }],
  }
  return { values, groupInfo, hasVisits: visits.length > 0 }
}
