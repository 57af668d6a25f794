import { computed, onBeforeUnmount, reactive, ref, watch } from 'vue'
import { choiceOf } from '@/components/picker/periodChips'
import { useLatest } from '@/composables/useLatest'
import { reportError } from '@/platform/log'
import type { LooseRecord } from '@/utils/looseFields'
import { type StatRequest, unwrapStatAnswer } from '../helpers/saleManagerStatApi'
import type { StatEstate } from '../helpers/selectedEstate'
import {
  buildStatListFilter,
  buildStatRequestParams,
  type NewCustomerFilterValue,
} from '../helpers/statFrame'
import type { StatPeriod } from '../helpers/statPeriod'

/** What the statistics page hands to the section on show. */
export interface SectionProps {
  selectDate: StatPeriod
  selectEstate: StatEstate
  /** A team leader's team. The published one may be that of a copy of the page above this one. */
  teamId?: string
  extraFilter?: NewCustomerFilterValue
}

export interface SectionEmits {
  'statistics-loading-change': [state: { visible: boolean }]
  /** The explanation of the section's figure is wanted. */
  rule: [remark: string]
}

export function useSectionRequests(props: SectionProps, fixed: () => LooseRecord = () => ({})) {
  const baseParams = (extra: LooseRecord = {}) =>
    buildStatRequestParams({
      selectDate: props.selectDate,
      selectEstate: props.selectEstate,
      teamId: props.teamId,
      extra: { ...buildStatListFilter(props.extraFilter), ...fixed(), ...extra },
    })
  const ask = async (request: StatRequest, extra?: LooseRecord) =>
    unwrapStatAnswer(await request(baseParams(extra)))
  /** Changes whenever the figures are about something else. On a new day they only need to be renewed. */
  const subject = computed(() => {
    const params = { ...baseParams(), startTime: 0, endTime: 0 }
    return JSON.stringify([params, choiceOf(props.selectDate), props.teamId])
  })
  return { baseParams, ask, subject }
}

export type StepResult = 'done' | 'failed' | 'stale'

/** One part of a section that loads by itself. Only its newest load counts. */
export function useLoadStep() {
  const { begin } = useLatest()
  const [loading, failed] = [ref(false), ref(false)]

  async function run<T>(
    load: () => Promise<T>,
    show: (result: T) => void,
    clear?: () => void,
  ): Promise<StepResult> {
    const isLatest = begin()
    loading.value = true
    try {
      const result = await load()
      if (!isLatest()) return 'stale'
      show(result)
      failed.value = false
    } catch (error) {
      if (!isLatest()) return 'stale'
      reportError('statistics', error)
      clear?.()
      failed.value = true
    }
    loading.value = false
    return failed.value ? 'failed' : 'done'
  }

  /**
   * Drops the running load. `willReload` keeps the step marked as loading until its turn comes.
   * The returned function removes that mark again, unless a newer load has begun.
   */
  function cancel(willReload = false) {
    const isLatest = begin()
    loading.value = willReload
    failed.value = false
    return () => void (isLatest() && (loading.value = false))
  }

  return reactive({ loading, failed, run, cancel })
}

export function reportLoading(
  isLoading: () => boolean,
  emit: (event: 'statistics-loading-change', state: { visible: boolean }) => void,
) {
  watch(isLoading, visible => emit('statistics-loading-change', { visible }), { immediate: true })
  onBeforeUnmount(() => emit('statistics-loading-change', { visible: false }))
}
