/** Models that judge recordings, by kind: 1 talk, 2 needs, 3 risks, 4 labels, 6 communication. Their ids begin with 43. */
export interface Model {
  id: string
  modelName: string
  modelCategory: number
  versionNoText: string
  /** Switched off, though visits were judged by it. */
  isOff?: boolean
}

export const models: Model[] = [
  { id: '430001', modelName: '云栖雅苑销讲', modelCategory: 1, versionNoText: 'V3.2' },
  { id: '430002', modelName: '三房户型讲解', modelCategory: 1, versionNoText: 'V1.4' },
  { id: '430003', modelName: '置业需求挖掘', modelCategory: 2, versionNoText: 'V2.0' },
  { id: '430004', modelName: '承诺与合规', modelCategory: 3, versionNoText: 'V1.8' },
  { id: '430005', modelName: '客户标签', modelCategory: 4, versionNoText: 'V2.1' },
  { id: '430009', modelName: '开盘期销讲', modelCategory: 1, versionNoText: 'V1.0', isOff: true },
]
const chosen = new Map<string, string[]>()

export const analysisModels = {
  all: models,
  available: () => models.filter(({ isOff }) => !isOff),
  /** Customers' first visits were judged by one that is switched off now. */
  ofVisit({ id, ordinal }: { id: string; ordinal: number }) {
    const ids = chosen.get(id) ?? (ordinal === 1 ? ['430009', '430003'] : ['430001', '430003', '430004'])
    return models.filter(model => ids.includes(model.id))
  },
  /** Results of a model that is switched off now stay until another model of its category analyses the visit. */
  choose(visit: { id: string; ordinal: number }, ids: string[]) {
    const kinds = models.filter(({ id }) => ids.includes(id)).map(({ modelCategory }) => modelCategory)
    const kept = analysisModels
      .ofVisit(visit)
      .filter(({ isOff, modelCategory }) => isOff && !kinds.includes(modelCategory))
    chosen.set(visit.id, [...ids, ...kept.map(({ id }) => id)])
  },
}
