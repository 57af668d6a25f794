/*
 * Holds the state of one customer's intent level and the actions on it. The caller sets vorId
 * before load, which fetches the judgement and the customer record side by side. openAction
 * prepares a change or a new judgement and submitIntentAction sends it, while a pending suggestion
 * is accepted directly. These writes all go through send, which reloads after a success and hands
 * a failure back, so that each caller can word it.
 */
import { computed, ref, shallowRef } from 'vue'
import { getCustomerDetail, type CustomerRecord } from '@/api/customerApi'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { stay, useSave } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { events } from '@/platform/events'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { analyticsEvents } from '@/utils/qt-analytics'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import {
  acceptIntentSuggestion,
  getIntentDetail,
  getIntentLevelItems,
  rejudgeIntent,
  updateIntent,
  type IntentDetail,
} from './api'
import { intentFieldId, levelsOf, normalizeLevel } from './history'

declare module '@/platform/events' {
  interface Events {
    /** The customer's levels as they were just loaded. */
    updateIntent: { vorId: string; currentIntentLevel: string; aiIntentLevel: string }
  }
}

export interface IntentAction {
  visible: boolean
  /** A change by hand, or a new judgement of the AI. */
  mode: 'edit' | 'rejudge'
  targetIntentLevel: string
  reason: string
  /** What the server says in place of a new judgement. */
  notice: string
}
/** Nothing new has been said since the last judgement. */
const nothingNew = '3597400'

/**
 * The label also opens the message for a missing reason, as in 修改原因不能为空.
 */
const reasonRules = {
  edit: { required: true, label: '修改原因' },
  rejudge: { required: false, label: '补充说明' },
}

/** One customer's intent level: how it came about, and what the consultant does with it. */
export function useIntent() {
  const vorId = ref('')
  const customer = shallowRef<Partial<CustomerRecord>>({})
  const judgement = useLoad(() => getIntentDetail(vorId.value), {
    isEmpty: () => false,
    fallbackError: '意向信息加载失败',
    // Missing levels go out as empty strings, so listeners get a string in each field.
    onLoaded: ({ currentIntentLevel, aiIntentLevel }) =>
      events.emit('updateIntent', {
        vorId: vorId.value,
        currentIntentLevel: currentIntentLevel ?? '',
        aiIntentLevel: aiIntentLevel ?? '',
      }),
  })
  const detail = computed<IntentDetail>(() => judgement.data ?? {})
  const levels = ref<string[]>([])
  // A function and not a constant, because each call must give a new object: submitIntentAction
  // tells one opening from another by identity.
  const noAction = (): IntentAction => ({
    visible: false,
    mode: 'edit',
    targetIntentLevel: '',
    reason: '',
    notice: '',
  })
  const action = ref(noAction())
  const reasonRule = computed(() => reasonRules[action.value.mode])
  const fieldId = computed(() => intentFieldId(customer.value))

  // The assignment is reached only when the request succeeds, so a failure keeps the earlier
  // record and with it fieldId. An answer without data does reset the record to an empty object.
  async function loadCustomerInfo() {
    try {
      customer.value = (await getCustomerDetail(vorId.value)).data ?? {}
    } catch (error) {
      reportError('loadCustomerInfo', error)
    }
  }

  async function load() {
    await Promise.all([judgement.refresh(), loadCustomerInfo()])
  }

  // Tells whether there is a level to choose. A filled list is reused without a request; after a
  // failure or an answer with no usable level it stays empty, so the next call asks again.
  async function ensureIntentLevels(): Promise<boolean> {
    if (levels.value.length) return true
    const { error, data } = await getIntentLevelItems()
    if (error) reportError('ensureIntentLevels', error)
    else levels.value = levelsOf(listOf(data))
    if (!levels.value.length) showToast(error ? failureText(error, '获取等级失败') : '暂无可用等级')
    return levels.value.length > 0
  }

  const { begin } = useLatest()
  async function openAction(mode: IntentAction['mode']) {
    // Taken before the wait for the levels. If another opening begins meanwhile, this one is no
    // longer the latest and leaves the newer action alone.
    const isLatest = begin()
    if (mode === 'edit' && !(await ensureIntentLevels())) return
    if (isLatest()) action.value = { ...noAction(), mode, visible: true }
  }

  /** Returns the failure. */
  async function send(request: () => Promise<{ error?: any }>, title: string) {
    const { error } = await masked('提交中', request)
    if (error) return error
    showToast({ title, icon: 'success' })
    // Not awaited, so the action is finished as soon as the write is, and the reload goes on
    // behind it.
    void load()
  }

  const { submit: handleAcceptIntentSuggestion, busy: isAccepting } = useSubmit(async () => {
    const { pendingId } = detail.value
    if (!pendingId) return showToast('待确认记录不存在')
    // Counted before the request is sent, so attempts that the server refuses are counted too.
    analyticsEvents.CustomerDetail.intentPendingAccept(vorId.value)
    const error = await send(() => acceptIntentSuggestion({ pendingId }), '采纳成功')
    if (error) showToast(failureText(error, '采纳失败'))
  })

  const { save: submitIntentAction, busy: isSubmitting } = useSave(async () => {
    // Kept to compare after the wait. The ref gives the same reactive proxy for the same object,
    // so the identity check below works.
    const sent = action.value
    const { mode, targetIntentLevel } = sent
    // A reason of blanks alone becomes empty: an edit is then stopped, while a rejudge goes out
    // with "".
    const reason = action.value.reason.trim()
    if (mode === 'edit' && !targetIntentLevel) return showToast('请选择等级')
    if (reasonRule.value.required && !reason) return showToast(`${reasonRule.value.label}不能为空`)
    const error = await (mode === 'edit' ? sendLevel(targetIntentLevel, reason) : sendRejudge(reason))
    if (!error) {
      // Each opening has an action of its own.
      if (action.value === sent) action.value = noAction()
      return stay
    }
    // The notice is written to the action that was sent, so one opened in the meantime doesn't
    // show it. Other failures leave the action open and appear as a toast.
    if (String(error.code) === nothingNew) sent.notice = error.msg || '暂无新的内容可供判定'
    else showToast(failureText(error, '操作失败'))
  })

  // The levels are normalized for the analytics event only; the request carries the chosen level
  // unchanged.
  function sendLevel(targetIntentLevel: string, operateReason: string) {
    analyticsEvents.CustomerDetail.intentModifySubmit({
      customerId: vorId.value,
      beforeLevel: normalizeLevel(detail.value.currentIntentLevel),
      afterLevel: normalizeLevel(targetIntentLevel),
      reason: operateReason,
    })
    return send(() => updateIntent({ vorId: vorId.value, targetIntentLevel, operateReason }), '修改成功')
  }

  function sendRejudge(reason: string) {
    analyticsEvents.CustomerDetail.intentRerunConfirm(vorId.value)
    return send(() => rejudgeIntent({ vorId: vorId.value, reason }), '提交成功')
  }

  return {
    action,
    customer,
    detail,
    fieldId,
    handleAcceptIntentSuggestion,
    isAccepting,
    isSubmitting,
    levels,
    load,
    openAction,
    reasonRule,
    judgement,
    submitIntentAction,
    vorId,
  }
}
