import { recordsOf, textOf } from '@/utils/looseFields'
import { dealKindPayload, type DealKindPayload } from '../../helpers/statFrame'

export interface DealKindOption {
  /** The path from the top, because one building may stand under two kinds. */
  key: string
  value: string
  text: string
  payload: DealKindPayload | null
  children: DealKindOption[]
}

export const toDealKindOptions = (nodes: unknown, parentKey = ''): DealKindOption[] =>
  recordsOf(nodes).map((node, at) => {
    const text = node.showName || node.name || '未知业态'
    const codes = { kind: node.kind, lastKing: node.lastKing || node.lastKind, estateStage: node.estateStage }
    const buildId = textOf(node.buildId)
    const key = `${parentKey}${at}/`
    return {
      key,
      value: buildId || [...Object.values(codes), text].join('|'),
      text,
      payload: dealKindPayload({ ...codes, buildId }),
      children: toDealKindOptions(node.children, key),
    }
  })

/** Depth first, parents before children. */
export const flattenOptions = (options: DealKindOption[]): DealKindOption[] =>
  options.flatMap(option => [option, ...flattenOptions(option.children)])

const codesOf = (payload?: DealKindPayload | null) =>
  [payload?.kind, payload?.lastKing, payload?.estateStage, payload?.buildId].join('|')

/** The node of a saved filter: by its codes, else by its value. */
export function findDealKind(options: DealKindOption[], payload: DealKindPayload | null, value = '') {
  const all = flattenOptions(options)
  const sameCodes = payload ? all.filter(option => codesOf(option.payload) === codesOf(payload)) : []
  const hasValue = (option: DealKindOption) => option.value === value
  return sameCodes.find(hasValue) ?? sameCodes[0] ?? all.find(hasValue)
}
