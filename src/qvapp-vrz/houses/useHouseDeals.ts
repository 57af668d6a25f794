/*
 * Works out which deals a consultant may start on the shown house and carries them out. Each new
 * `houseBasicInfo` runs `init`, which resets the state, asks for the permission and then,
 * depending on the sale state, for an application or the pledged customers. `transaction` builds a
 * record and hands it to the customer page; `openApplication` leads to the application's own page.
 * Both remember `isOnShow` at the start and give up if the popup has closed or moved to another
 * house by the time their answers arrive.
 */
import { ref, shallowRef, watch } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { openPage } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { SaleBelongCustomer } from '@/qvapp-vrz/util/api/dealRecords'
import type { Id } from '@/qvapp-vrz/util/api/records'
import type { HouseRecord, HouseTradeInfo } from './houseRecords'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { applicationUrl } from '@/vorenza/qv-base/utils/routes'
import { salesControlPath, type TransactionParams, type TransactionType } from './dealEvents'
import { dealHousesOf, singleDealHouse } from './houseFacts'
import type { HouseColors } from './houseStatus'

export interface HouseDetailProps {
  show: boolean
  houseBasicInfo: HouseRecord
  tradeData?: HouseTradeInfo | null
  kind?: string
  currentRoleCode: string
  colorObj?: HouseColors
  saleHouseRef: readonly Id[]
  /** Only the basic data, without the deal part. */
  basicOnly?: boolean
  /** px */
  safePopupMaxHeight?: number
}

/**
 * `turnSigning` starts from an existing subscription and leaves as a record of type `signing`.
 */
export type DealAction = TransactionType | 'turnSigning'

/** What a consultant can start on the shown house. */
export function useHouseDeals(props: HouseDetailProps) {
  const { begin } = useLatest()
  /** False once the popup has closed or has loaded a house anew. */
  let isOnShow = begin()
  const hasBtn = ref(false)
  /** The house's application under review. */
  const applyId = ref<Id>()
  const preCusList = shallowRef<SaleBelongCustomer[]>([])

  async function init() {
    // One check serves two purposes: this run uses it to discard its own late answers, and the
    // actions read it through `isOnShow`.
    const isLatest = (isOnShow = begin())
    const { houseId } = props.houseBasicInfo
    const status = Number(props.houseBasicInfo.saleStatus)
    const { estateId } = getCurrentIdsSync()
    // Cleared before the first request, so nothing of the previous house shows while the new one
    // loads.
    hasBtn.value = false
    applyId.value = undefined
    preCusList.value = []
    if (props.basicOnly || props.currentRoleCode !== 'ZYGW') return
    let mayApply = false
    try {
      mayApply = (await customerCenterApi.getApplyBtnState({ estateId })).data === true
      // Applications are looked up for states 3 and 8 only, pledged customers for state 10 only.
      if (status === 3 || status === 8) {
        const { data } = await customerCenterApi.queryAuditingApply({ houseId })
        if (isLatest()) applyId.value = data || undefined
      } else if (status === 10) {
        const { data } = await customerCenterApi.getPreCusOfHouse({ houseId, estateId })
        if (isLatest()) preCusList.value = listOf(data)
      }
    } catch (error) {
      reportError('deal actions', error)
    }
    // The buttons come last, so that no deal starts without the pledged customers.
    if (isLatest()) hasBtn.value = mayApply
  }
  // Runs during setup, so the refs that `init` touches must be declared above. It reacts to a new
  // house object, not to a changed field within the same one.
  watch(() => props.houseBasicInfo, init, { immediate: true })

  async function startRecord(kind: DealAction): Promise<TransactionParams | undefined> {
    const { houseBasicInfo: house, colorObj } = props
    if (kind !== 'turnSigning') {
      // Outside state 10 this is `false`, and spreading it adds no `cus` key.
      const pledged = Number(house.saleStatus) === 10 && { cus: preCusList.value }
      return { type: kind, houses: dealHousesOf(house), colorObj, ...pledged }
    }
    const tradeId = props.tradeData?.tradeId
    const subscription = tradeId && (await customerCenterApi.getSub({ subId: tradeId })).data
    // Reached without a trade id as well as with an empty answer; the undefined result tells
    // `transaction` to stop.
    if (!subscription) return void showToast('未获取到房源交易信息')
    const { houseId, houseName, customerMessages } = subscription
    // The areas come from the shown house, while id and name are overwritten by those of the
    // subscription, so the spread has to come first.
    const houses = [{ ...singleDealHouse(house), houseId, houseName }]
    return { type: 'signing', houses, cus: listOf(customerMessages), tradeId, colorObj }
  }

  const { submit: transaction, busy } = useSubmit(async (kind: DealAction) => {
    // Must be taken before the first await, because `init` replaces `isOnShow` when the house
    // changes.
    const isStillWanted = isOnShow
    const record = await startRecord(kind)
    if (!record || !isStillWanted()) return
    const moved = await openPage(`${salesControlPath}/chooseCustomer/index`)
    // Sent only once the page has opened, so a failed move leaves no record behind.
    if (moved.ok) events.emit('transactionParams', record)
  })

  const { submit: openApplication, busy: isOpening } = useSubmit(async () => {
    const isStillWanted = isOnShow
    // Requires a found application, so the action may be offered only while `applyId` is set.
    const id = applyId.value!
    const { data } = await customerCenterApi.queryApplyDetail({ applyId: id })
    if (isStillWanted()) await openPage(applicationUrl(id, data?.detailApplyType))
  })

  return { hasBtn, applyId, transaction, busy, openApplication, isOpening }
}
