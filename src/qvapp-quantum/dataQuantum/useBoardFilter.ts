/*
 * Holds the board's filter in a shallow ref and, with each change made here, saves a copy of it to
 * storage. The helpers from `boardFilter` work out the next filter, and `store` then stamps it,
 * saves it and remembers the text of what storage gives back. `isOutdated` compares that text with
 * a new reading to notice writes made elsewhere. The ref starts with the stored filter as it
 * stands; `queryTempCondition` brings it to the current day and applies the parking default.
 */
import { shallowRef } from 'vue'
import { customerPortraitCache } from '@/api/customerGroupApi'
import { useSubmit } from '@/composables/useSubmit'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'
import { getTempGroupInfo, setTempGroupInfo } from '@/qvapp-customer/utils/storage'
import {
  getQuantumTempCondition,
  quantumScopeKey,
  quantumStorageKeys,
  saveQuantumRecentFilter,
  saveQuantumTempCondition,
  type QuantumTempCondition,
} from '@/services/quantumStorage'
import { PARKING_TIME_FIELD } from '../utils/condition'
import { dateText, tabLists, type DateRange, type DateRangeChange } from '../utils/period'
import { changedFilter, clearedFilter, currentFilter, portraitFilter } from './boardFilter'

const parkingIndustry = 7
/** The group and the field that a segment came from stay in the board's requests, but not in storage. */
const withoutOrigin = { groupId: '0', actionInfo: {} }

export function getAuthForm() {
  const { tenant, userinfo } = getLoginInfoSync()
  return { tenantId: tenant?.id, estateId: getEstateInfoSync().id, currentUserId: userinfo?.id }
}

/** True once per user and project of a parking tenant. */
function takeParkingDefault() {
  // A missing tenant becomes NaN here and leaves before a mark is written.
  if (Number(getLoginInfoSync().tenant?.industryIdentifier) !== parkingIndustry) return false
  const key = quantumStorageKeys.parkingFollowTimeInitialized
  const marks = storage.get(key) || {}
  if (marks[quantumScopeKey()]) return false
  // Asking uses the default up: the mark is set at once, so a second call in the same scope gives
  // false. Call this only where the result is applied straight away.
  storage.set(key, { ...marks, [quantumScopeKey()]: true })
  return true
}

/** Keeps the board's filter and its stored copy in step. */
export function useBoardFilter() {
  const filter = shallowRef(getQuantumTempCondition())
  const storedFilter = (day = dateText()) => currentFilter(getQuantumTempCondition(), day)
  const storedText = (day: string) => JSON.stringify(storedFilter(day))
  let lastStored = { day: '', text: '' }

  // `storedFields` override the saved copy alone, so the ref can keep values that storage must
  // not. The text is read back from storage instead of taken from the ref, because `isOutdated`
  // compares it with a later reading made for the same day.
  function store(next: QuantumTempCondition, storedFields = {}) {
    filter.value = { ...next, time: Date.now() }
    saveQuantumTempCondition({ ...filter.value, ...storedFields })
    const day = dateText()
    lastStored = { day, text: storedText(day) }
  }

  function queryTempCondition() {
    const stored = storedFilter()
    const date: DateRange = [dateText(), dateText()]
    const parkingStart = { fieldCode: PARKING_TIME_FIELD, date, type: tabLists[0] }
    store(takeParkingDefault() ? changedFilter(stored, parkingStart) : stored, withoutOrigin)
  }

  function changeTempButton({ buttonType }: { buttonType: string }) {
    const listState = getTempGroupInfo()
    if (buttonType === 'rightButton') {
      const ownFilter = listState.isChange ? listState.tempCondition : undefined
      // `store` replaces `filter.value`, so the recent filter saved next is the cleared one with
      // its new time stamp.
      store(clearedFilter(filter.value, ownFilter, dateText()))
      if (ownFilter) saveQuantumRecentFilter(filter.value)
    }
    setTempGroupInfo({ ...listState, isChange: false })
  }

  const { submit: setParCache } = useSubmit(async () => {
    try {
      store(portraitFilter(filter.value))
      const authForm = getAuthForm()
      // The ids are spread last and win over fields of the same name in the filter.
      const cacheStr = JSON.stringify({ ...filter.value, ...authForm, title: '量子' })
      const { data } = await masked('加载中', () =>
        customerPortraitCache({ ...authForm, hasExpireControl: true, cacheStr }),
      )
      await openPage(pageUrl('/qvapp-customer/portrait/index', { key: data.key, source: 'quantum' }))
    } catch (error) {
      reportError('portrait jump', error)
    }
  })

  return {
    filter,
    queryTempCondition,
    changeTempButton,
    setParCache,
    changeTime: (change: DateRangeChange) => store(changedFilter(filter.value, change)),
    changeTab: (tabIndex: string) => store({ ...filter.value, tabIndex }, withoutOrigin),
    /** Moves the period and the relative times on to the new day. */
    renewDays: () => store(currentFilter(filter.value, dateText()), withoutOrigin),
    /** The segment editor and the portrait page write the stored filter too. A new day alone doesn't count. */
    isOutdated: () => storedText(lastStored.day) !== lastStored.text,
  }
}
