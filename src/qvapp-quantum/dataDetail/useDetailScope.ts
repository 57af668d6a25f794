import { reactive } from 'vue'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import { deepClone } from '@/utils/deepClone'
import { quantumApi, type QuantumRequestName } from '../api/quantumApi'
import { dateTypeWords, type CardConfig } from '../utils/condition'
import { buildTimeParams, resolveDetailParams, syncTimeCondition } from '../utils/detail'
import type { BoardTimeParams, DateRangeChange } from '../utils/period'

/** The period, the board's filter and the card's settings: what every request of a drill-down page carries. */
export function useDetailScope({ sendsAuth = false } = {}) {
  const authForm = sendsAuth && { tenantId: getLoginInfoSync().tenant?.id, estateId: getEstateInfoSync().id }
  const state = reactive({
    timeParams: { dateType: '', startTime: '', endTime: '', timeType: '' } as BoardTimeParams,
    customerParam: {} as QuantumTempCondition,
    config: {} as CardConfig,
    /** Set after a jump from the staff centre. */
    drillRequestParams: null as { userListIds: string[] } | null,
    hasShowHistory: false,
    /** The first load is running; the period can't be changed meanwhile. */
    hasInitLevel: false,
  })

  /** Reads the board's hand-over, or the staff centre's when `query` holds one, then runs the first load. */
  async function start(query: Record<string, unknown>, firstLoad: () => unknown) {
    state.hasInitLevel = true
    try {
      const { timeParams, con, config, hasShowHistory, requestParams } = await resolveDetailParams(query)
      Object.assign(state, {
        timeParams,
        customerParam: deepClone(con),
        config: deepClone(config ?? {}),
        hasShowHistory,
        drillRequestParams: requestParams ?? null,
      })
      await firstLoad()
    } finally {
      state.hasInitLevel = false
    }
  }

  function setPeriod({ type, date }: DateRangeChange) {
    state.timeParams = buildTimeParams(state.timeParams, type, date)
    syncTimeCondition(state.customerParam, state.timeParams)
  }

  const baseParams = () => ({
    config: JSON.stringify(state.config),
    ...state.timeParams,
    ...authForm,
    ...state.drillRequestParams,
    dateType: dateTypeWords[state.timeParams.dateType],
    customerParam: deepClone(state.customerParam),
  })

  const ask = async <Name extends QuantumRequestName>(name: Name, params: object = {}) =>
    (await quantumApi[name]({ ...baseParams(), ...params })).data

  return Object.assign(state, { start, setPeriod, baseParams, ask })
}

export type DetailScope = ReturnType<typeof useDetailScope>
