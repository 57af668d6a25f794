import { computed, reactive, ref, shallowRef } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { useEditor } from '@/composables/useSave'
import { useRowSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { failureText, isUnanswered } from '@/qv-base/http/failure'
import { sameId } from '@/utils/ids'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import type { Id } from '../util/api/records'
import { houseApi } from './houseApi'
import type { HouseRecord, HouseTradeInfo } from './houseRecords'
import type { HouseSaleStatus, HouseState } from './houseStatus'
import { useHouseColors } from './useHouseColors'

export type HouseDetail = ReturnType<typeof useHouseDetail>

interface Options {
  /** The shown house was locked or unlocked, or has loaded in another state than the one known before. */
  onStatusChange?(houseId: Id, saleStatus: HouseSaleStatus): void
  /** Shown when a house fails to open and the server gives no message. */
  fallbackError?: string
  /** For a house of another project than the session's. */
  estateId?: string
}

/** The state behind `HouseDetailHost`: the open house, its deal, and locking. */
export function useHouseDetail({ onStatusChange, fallbackError, estateId: given }: Options = {}) {
  const { colors, loadColors } = useHouseColors(given)
  const currentEstateId = () => given || getCurrentIdsSync().estateId
  const { begin, invalidate } = useLatest()
  const roleCode = computed(() => getCurrentIdsSync().roleCode)
  const saleHouseRef = shallowRef<Id[]>([])
  const houseBasicInfo = shallowRef<HouseRecord>()
  const houseTradeInfo = shallowRef<HouseTradeInfo | null>(null)
  const houseDetailsShow = ref(false)
  let asked: Id | undefined

  async function loadSaleHouseRef() {
    const estateId = currentEstateId()
    if (!estateId || !['ZYGW', 'TDJL'].includes(roleCode.value)) return
    try {
      saleHouseRef.value = (await houseApi.getEstateSaleHouse({ estateId })).data ?? []
    } catch (error) {
      reportError('own houses', error)
    }
  }

  async function load(houseId: Id, knownStatus?: HouseSaleStatus | null) {
    const estateId = currentEstateId()
    const isLatest = begin()
    asked = houseId
    const { data } = await houseApi.getHouseIdInfo({ estateId, houseId })
    if (!isLatest()) return
    if (!data) throw new Error('the house has no record')
    houseBasicInfo.value = data
    houseTradeInfo.value = null
    houseDetailsShow.value = true
    const saleStatus = data.saleStatus ?? knownStatus
    if (saleStatus == null) return
    if (knownStatus != null && Number(saleStatus) !== Number(knownStatus))
      onStatusChange?.(houseId, saleStatus)
    const trade = await houseApi.getHouseIdTradeInfo({ estateId, houseId, saleStatus })
    if (isLatest()) houseTradeInfo.value = trade.data ?? null
  }

  async function loadMasked({ houseId, saleStatus }: HouseState, fallback?: string) {
    try {
      await masked('加载中', () => load(houseId!, saleStatus))
    } catch (error) {
      reportError('house detail', error)
      const { code, msg } = error as { code?: string; msg?: string }
      // A house whose deal failed to load has opened all the same.
      const text = fallback ?? (!houseDetailsShow.value && fallbackError)
      if (text) showToast((code !== '-98' && msg) || text)
    }
  }

  function handleRelateHouseTap({ houseId }: HouseState) {
    if (!houseId || !currentEstateId()) return showToast('关联房源信息不完整')
    return loadMasked({ houseId }, '切换关联房源失败')
  }

  async function refreshHouse() {
    if (houseBasicInfo.value) await loadMasked(houseBasicInfo.value)
  }

  useReread(() => {
    const { houseId, saleStatus } = houseBasicInfo.value ?? {}
    return houseDetailsShow.value && houseId ? load(houseId, saleStatus) : undefined
  })

  async function changeLock(house: HouseRecord, lockReason?: string) {
    const { houseId } = house
    const locks = lockReason !== undefined
    try {
      await (locks ? houseApi.putHouseLockV2({ houseId, lockReason }) : houseApi.putHouseUnlock(houseId))
    } catch (error) {
      reportError('house lock', error)
      const isShown = () => sameId(houseBasicInfo.value?.houseId, houseId)
      // Somebody may have applied for the house or locked it meanwhile. Then there is nothing left to try again.
      if (!isUnanswered(error) && isShown()) await refreshHouse()
      showToast(failureText(error, locks ? '锁定失败' : '解除失败'))
      return isShown() && houseBasicInfo.value!.saleStatus !== house.saleStatus
    }
    const saleStatus = locks ? 4 : 2
    // A response that is still on its way may hold the state before. One that is to open a house is still wanted.
    if (houseDetailsShow.value && sameId(asked, houseId)) invalidate()
    showToast(locks ? '锁定成功' : '解除成功')
    const shown = houseBasicInfo.value
    if (sameId(shown?.houseId, houseId)) houseBasicInfo.value = { ...shown!, saleStatus, lockReason }
    onStatusChange?.(houseId, saleStatus)
    return true
  }
  const lock = useEditor((house: HouseRecord, lockReason: string) => changeLock(house, lockReason))
  const { submit: unlock } = useRowSubmit((house: HouseRecord) => changeLock(house), 'houseId')

  return reactive({
    roleCode,
    colors,
    saleHouseRef,
    houseBasicInfo,
    houseTradeInfo,
    houseDetailsShow,
    lock,
    closeLock: () => void (lock.visible = false),
    loadColors,
    loadSaleHouseRef,
    /** `saleStatus` is the state that the page shows. */
    open: (house: HouseState) => loadMasked(house),
    handleRelateHouseTap,
    refreshHouse,
    houseDetailClose() {
      invalidate()
      houseDetailsShow.value = false
    },
    handleLock({ saleStatus }: HouseState) {
      const house = houseBasicInfo.value!
      if (Number(saleStatus) === 2) void lock.open(house)
      else if (Number(saleStatus) === 4) void unlock(house)
    },
  })
}
