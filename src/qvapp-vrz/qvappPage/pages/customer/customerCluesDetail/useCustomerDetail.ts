import { ref, type Ref } from 'vue'
import { promiseTimeout } from '@vueuse/core'
import { goBackOrHome, useIsOnTop } from '@/composables/goBackOrHome'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { onPageShow, queryText, usePage } from '@/platform/pages'
import { detailOffers } from '@/qvapp-vrz/components/customerActions/offers'
import type { ActionResult, DetailChange } from '@/qvapp-vrz/components/customerActions/refreshRules'
import { useCustomerActions } from '@/qvapp-vrz/composables/useCustomerActions'
import { usePermits } from '@/qvapp-vrz/composables/usePermits'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { fetchCustomer } from './detailSteps'

/** What the page may ask of the open tab's body. */
export interface TabBody {
  init?(): unknown
  getData?(): unknown
  loadMore?(): unknown
}

/** Loads the customer on every show, runs the actions on them, and tells the lists behind the page. */
export function useCustomerDetail(body: Readonly<Ref<TabBody | null>>) {
  const page = usePage()
  const { roleCode } = getCurrentIdsSync()
  const showTime = ref('0')
  const { permits, loadButtons, loadJoint, loadApply } = usePermits()
  const isOnTop = useIsOnTop()

  const idOf = (key: string) => queryText(page.entry.query, key)
  // A refusal leaves it empty; a lost connection keeps the record on screen.
  const customer = useLoad(() => fetchCustomer({ cusId: idOf('cusId'), oppId: idOf('oppId') }))

  // A late answer may come when the list is about the next customer.
  const tellLists = (type: DetailChange) =>
    events.emit('customerCluesDetailNewIndexRefreshHandle', {
      type,
      oppId: idOf('oppId'),
      cusId: idOf('cusId'),
    })

  function refresh(type?: DetailChange) {
    if (type) tellLists(type)
    return Promise.all([customer.refresh(), body.value?.getData?.()])
  }

  async function leave(type: DetailChange) {
    events.emit('refreshActionPiece')
    tellLists(type)
    await promiseTimeout(1000)
    if (isOnTop()) await goBackOrHome()
  }

  const reactions: Partial<Record<ActionResult['action'], (data: ActionResult['data']) => unknown>> = {
    guest: () => leave('guest'),
    bqyh: () => leave('bqyh'),
    stage({ isRefused }) {
      // The lists aren't told of a refusal: they would drop a card that the server kept.
      if (isRefused) return refresh()
      // The toast is read first; the lists are told also when the user has left by then.
      setTimeout(() => (page.shown.value ? refresh('yrljx') : tellLists('yrljx')), 1000)
    },
    saveTag() {
      showToast('保存成功')
      events.emit('refreshActionPiece')
      return refresh('saveTag')
    },
    exemption: ({ isExempt }) => refresh(isExempt ? 'szyq' : 'qxyq'),
    allocation: () => refresh('allocation'),
    pkjy: () => refresh(),
    userEdit: () => refresh(),
    followEdit: () => refresh(),
    joint: () => refresh(),
  }

  const offers = () => (customer.data ? detailOffers(customer.data, permits, roleCode) : [])
  const actions = useCustomerActions({
    offers,
    onChange: ({ action, data }) => reactions[action]?.(data),
    stageText: '移入成功',
    reportsRefusedStage: true,
    mergeConfirmText: '确定设置',
    hasJointGroup: true,
    jointWithCusId: true,
  })

  const openMore = () => customer.data && actions.run('more', customer.data)

  onPageShow(() => {
    showTime.value = String(Date.now())
    void customer.refresh()
    void loadButtons()
    void loadJoint()
    if (roleCode === 'ZYGW') void loadApply()
    // On the first show the tab isn't mounted yet, and loads by itself.
    if (body.value) setTimeout(() => body.value?.init?.(), 1000)
  })

  return { customer, showTime, permits, roleCode, actions, offers, openMore }
}
