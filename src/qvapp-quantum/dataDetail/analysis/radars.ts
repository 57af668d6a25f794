/** Turns the analysis responses into axes and series. The last series is the one that stands out. */
import type { RadarIndicator, RadarItem } from '@/components/chart/radarOption'
import { sameId } from '@/utils/ids'
import { numberOf, recordsOf } from '@/utils/looseFields'
import type { CardFigures } from '../components/FigureCard.vue'

export interface AnalysisModel {
  modelId: string
  modelName: string
}
export type StageCard = CardFigures & { visitType: string }
export interface Radar {
  indicator: RadarIndicator[]
  radarData: RadarItem[]
}

export const hasRate = ({ rate }: { rate?: unknown }) => rate != null && rate !== ''

type RadarLevel = 'dimension' | 'speech'

/** Sales talks may come per stage like the dimensions, or as a plain list for the chosen stage. */
function stagesOf(entries: any[], chosen: string, level: RadarLevel) {
  const isSpeech = level === 'speech'
  if (isSpeech && entries.some(entry => entry.speechId)) return [{ visitType: chosen, rows: entries }]
  return entries.map(({ visitType, dimensionList, speechList }) => ({
    visitType: visitType as string,
    rows: recordsOf((isSpeech && speechList) || dimensionList),
  }))
}

/** One series per visit stage; the chosen stage gives the axes, which are dimensions or the sales talks of one. */
export function stageRadar(
  entries: unknown,
  chosen: string,
  nameOf: (visitType: string) => string,
  level: RadarLevel = 'dimension',
): Radar {
  const stages = stagesOf(recordsOf(entries), chosen, level)
  const axes = stages.find(({ visitType }) => visitType === chosen)?.rows ?? []
  const others = stages.filter(({ visitType }) => visitType !== chosen).reverse()
  const idOf = (row: any) => row[`${level}Id`]
  /** A stage may lack an axis that the chosen one has. */
  const rateOn = (rows: any[], axis: any, at: number) =>
    numberOf((idOf(axis) ? rows.find(row => sameId(idOf(row), idOf(axis))) : rows[at])?.rate)
  return {
    indicator: axes.map(row => ({
      ...row,
      name: row[`${level}Name`] ?? row.dimensionName ?? '',
      min: 0,
      max: 100,
      subName: `${row.rate ?? 0}%`,
    })),
    radarData: (stages.length ? [...others, { visitType: chosen, rows: axes }] : []).map(
      ({ visitType, rows }) => ({
        name: nameOf(visitType),
        value: axes.map((axis, at) => rateOn(rows, axis, at)),
      }),
    ),
  }
}

export const radarPageSize = 12

export const dimensionKeyOf = ({
  modelId,
  modelVersion,
  dimensionId,
  dimensionCode,
}: Record<string, any>) => ({
  modelId,
  modelVersion,
  dimensionId,
  dimensionCode,
})
const keyText = (row: object) => Object.values(dimensionKeyOf(row)).join(' ')

/** One page of dimensions: the average and, with a consultant, that consultant's scores. */
export function scoreRadar(rows: any[], page: number, member?: { name: string; rows: any[] }): Radar {
  const shown = rows.slice(page * radarPageSize, (page + 1) * radarPageSize)
  const own = member && shown.map(row => member.rows.find(one => keyText(one) === keyText(row)))
  const scoresOf = (some: any[]) => some.map(row => numberOf(row?.teamRate))
  return {
    indicator: shown.map((row, index) => {
      const score = (own ?? shown)[index]?.teamRate
      const subName = score == null ? '—' : `${score}分`
      const { dimensionName } = row
      return { ...dimensionKeyOf(row), dimensionName, name: dimensionName, min: 0, max: 100, subName }
    }),
    radarData: [
      { name: '沟通表现平均分', value: scoresOf(shown) },
      ...(own ? [{ name: member.name, value: scoresOf(own) }] : []),
    ],
  }
}
