export interface FollowAnalysisModel {
  modelKey: string
  modelName: string
  modelVersion: string
  /** An index of `modelExecutionStatus`; NaN when the server sent something else. */
  status: number
}

export const modelExecutionStatus = [
  { text: '未执行', theme: 'darkGray' },
  { text: '等待执行', theme: 'orange' },
  { text: '执行中', theme: 'blue' },
  { text: '执行成功', theme: 'success' },
  { text: '执行失败', theme: 'danger' },
]

/** Values up to 1 are fractions, larger ones are already percentages. */
export function formatExecutionRate(rate: unknown) {
  const value = Number(rate)
  if (!Number.isFinite(value)) return '0%'
  return `${Math.round((value <= 1 ? value * 100 : value) * 10) / 10}%`
}

/** Reads models from a list, or from the first list that a record holds under a known name. */
export function toAnalysisModels(data: any): FollowAnalysisModel[] {
  const rows: any[] =
    [data, data?.speeds, data?.allModes, data?.items, data?.speechTags, data?.list].find(Array.isArray) ?? []
  return rows.filter(Boolean).map(row => ({
    modelKey: row.speedId || row.modelKey || row.dimensionId || '',
    modelName: row.speedName || row.modelName || row.speechName || row.name || '',
    modelVersion: row.modelVersion || row.version || row.versionNoText || '',
    status: Number(row.status ?? 0),
  }))
}

/** Models often wrap their whole answer in a code fence. */
export const stripMarkdownFence = (text?: string | null) =>
  (text ?? '').replace(/^\s*```markdown\s*/i, '').replace(/\s*```\s*$/, '')
