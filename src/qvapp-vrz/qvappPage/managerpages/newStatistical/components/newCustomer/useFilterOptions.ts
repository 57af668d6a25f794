import { reactive, shallowRef } from 'vue'
import { houseApi } from '@/qvapp-vrz/houses/houseApi'
import { crmApi } from '@/qvapp-vrz/util/api/crm'
import { recordsOf, textOf } from '@/utils/looseFields'
import { letterLevel } from '../../helpers/statFrame'
import { useLoadStep } from '../../sections/section'
import { type DealKindOption, toDealKindOptions } from './dealKinds'

/** The filter's intent levels, asked for at every opening, and its deal-kind tree, kept for each project. */
export function useFilterOptions() {
  const intents = shallowRef<{ label: string; value: string | number }[]>([])
  const dealKinds = shallowRef<DealKindOption[]>([])
  const [intentStep, treeStep] = [useLoadStep(), useLoadStep()]
  const dealKindTreeCache = new Map<string, DealKindOption[]>()

  const loadIntents = (estateId: string) =>
    intentStep.run(
      () => crmApi.getIntentLevels({ estateId }),
      ({ data }) =>
        (intents.value = recordsOf(data).map(({ fieldKey, fieldValue }) => ({
          label: textOf(fieldValue),
          // The statistics service counts the lettered levels from 1, whatever their keys are.
          value: letterLevel(textOf(fieldValue)[0]) || letterLevel(fieldKey) || fieldKey,
        }))),
      () => (intents.value = []),
    )

  async function fetchTree(estateId: string) {
    if (!dealKindTreeCache.has(estateId)) {
      const answer = await houseApi.fetchEstateDealKindTree(estateId)
      dealKindTreeCache.set(estateId, toDealKindOptions(answer.data ?? answer))
    }
    return dealKindTreeCache.get(estateId)!
  }

  function loadDealKinds(estateId: string) {
    dealKinds.value = dealKindTreeCache.get(estateId) ?? []
    return treeStep.run(
      () => fetchTree(estateId),
      options => (dealKinds.value = options),
    )
  }

  return reactive({ intents, dealKinds, intentStep, treeStep, loadIntents, loadDealKinds })
}
