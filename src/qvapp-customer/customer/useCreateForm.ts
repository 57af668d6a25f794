/*
 * Holds the state of the form for a new customer, from the key it is opened with to the customer's
 * id. init restores the draft that belongs to the key, or else applies the key as a name or number
 * once the phone rules and fields have loaded. From then on each change is written to the draft
 * after a short pause. send looks for duplicates, creates the customer and drops the draft on
 * success. Validation is a separate call that belongs before send.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { watchDebounced } from '@vueuse/core'
import { createCustomer, getSceneFieldConfig, type PhoneMatch } from '@/api/customerApi'
import type { Person } from '@/components/picker/people'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { ask, showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { isConsultantRole } from '@/qv-base/utils/roles'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import { resolvePhoneWay, validatePhoneValue, virtualAutoWay, virtualManualWay } from '@/utils/phoneWay'
import {
  buildTags,
  hasAnswers,
  normalizeField,
  validatePortraitFields,
  type FieldOption,
  type PortraitField,
} from '@/utils/portraitFields'
import { listOf } from '@/qv-base/http/dataOf'
import { entriesOf, fillIn, useCustomerDraft, type CustomerDraft } from './createDraft'
import { portraitConfig } from './editRecord'
import type { FormProblem } from './useFormProblem'
import { getSubmitCustomerPhone, usePhoneDuplicates } from './usePhoneDuplicates'

export function useCreateForm() {
  const customerDraft = useCustomerDraft()
  const me = getUserInfoSync()
  // A consultant owns the customers they create, unless the form says otherwise.
  const owner = isConsultantRole() ? { consultantId: String(me.id ?? ''), consultantName: me.name ?? '' } : {}
  // The owner is spread last so that a consultant's own id and name replace the empty defaults.
  const form = reactive({
    cusName: '',
    consultantId: '',
    consultantName: '',
    collaborators: [] as { userId: string; userName: string }[],
    intentLevel: '',
    avatar: '',
    avatarPreview: '',
    ...owner,
  })
  // A strict comparison, so ids have to be strings; takePeople converts them.
  const isOwner = ({ userId }: { userId: string }) => userId === form.consultantId
  /** A collaborator who is made the owner is one again on the way back. */
  const collaborators = computed(() => form.collaborators.filter(one => !isOwner(one)))
  const phoneEntry = usePhoneWay()
  const { phone } = phoneEntry
  const duplicates = usePhoneDuplicates(phoneEntry)
  const fields = ref<PortraitField[]>([])
  const intentOptions = ref<FieldOption[]>([])
  const fieldsState = ref<'loading' | 'failed' | 'ready'>('loading')
  /** What is wrong, by row. */
  const errors = ref<Record<string, string>>({})
  /** The form was opened with a whole number, which the project does not take. */
  const routeKeyFullPhoneUnsupported = ref(false)
  /** What the draft holds of the fields, until they have loaded. */
  const restored = shallowRef<CustomerDraft['entries']>()
  // Loaded fields win over the draft's entries. Until they load there are none, and the draft's
  // entries pass through unchanged, so a draft written meanwhile loses no answer.
  const entries = () => ({ ...restored.value, ...entriesOf(fields.value) })
  const entered = () => JSON.stringify([form, phone.value.value || '', entries()])
  const untouched = ref(entered())
  // Contents are compared, not events: a value that is changed and then changed back leaves the
  // form clean.
  const isDirty = computed(() => entered() !== untouched.value)

  // The load begun last, which send waits for while the draft's entries still lack their fields.
  let fieldsLoaded: Promise<void> | undefined
  const loadFields = () => (fieldsLoaded = fetchFields())
  async function fetchFields() {
    fieldsState.value = 'loading'
    const { error, data } = await getSceneFieldConfig({ scene: 'create-visit' })
    fieldsState.value = error ? 'failed' : 'ready'
    // Fields and restored entries stay as they are, so loadFields can be called again without
    // losing answers.
    if (error) return
    const config = listOf(data)
    // The intent level has its own place in the form, so its options are taken out separately;
    // without an active field there are none.
    const intent = config.find(({ status, fieldCode }) => status !== 0 && fieldCode === 'intent_level')
    intentOptions.value = intent ? normalizeField(intent).options : []
    const items = portraitConfig(config)
      .map(item => normalizeField(item))
      .filter(hasAnswers)
    // The entries are read before the old fields are replaced, so answers survive a second load as
    // well. Only then may the restored ones go, since the fields now hold them.
    fields.value = fillIn(items, entries())
    restored.value = undefined
  }

  const showFullPhoneUnsupportedModal = () =>
    ask({
      title: '不支持录入全号',
      content: '当前项目不允许录入完整手机号，请修改号码或录入方式。',
      showCancel: false,
      confirmText: '知道了',
    })

  /** A number or a name that was searched for in vain. What the user has typed in its place stays. */
  function applyRouteKey(routeKey: string) {
    const key = routeKey.trim()
    if (!key) return
    const { internationalAreaCode, wayLabel } = resolvePhoneWay(key)
    // "Vivian" is a name, though a virtual number may look like it.
    if (!/^[\d*]+$/.test(key) && (wayLabel !== virtualManualWay.label || !/\d/.test(key))) {
      // A name that was typed while the form was loading stays.
      form.cusName ||= key
      return
    }
    if (phone.value.value) return
    if (internationalAreaCode) phoneEntry.chooseArea(internationalAreaCode)
    // A key without a recognised way counts as offered. The number is entered in either case, but
    // only a whole number that the project does not offer raises the mark and the dialog.
    const isOffered = !wayLabel || phoneEntry.applyWayConfigByLabel(wayLabel, { fetch: false })
    phoneEntry.set(key)
    if (isOffered || wayLabel !== '全号') return
    routeKeyFullPhoneUnsupported.value = true
    // Not awaited, so that init can finish while the dialog is open.
    void showFullPhoneUnsupportedModal()
  }

  function showPhone({ value, areaCode, wayLabel }: CustomerDraft['phone']) {
    phoneEntry.chooseArea(areaCode)
    phoneEntry.applyWayConfigByLabel(wayLabel, { fetch: false })
    phoneEntry.set(value)
  }

  async function init(routeKey: string) {
    const stored = customerDraft.get()
    // A draft begun with another key is ignored: one for 138****6620 does not appear in a form
    // opened with an empty key.
    const draft = stored?.routeKey === routeKey ? stored : undefined
    if (draft) {
      // Happens before the first await, so the draft is visible at once and typing during the load
      // builds on it.
      Object.assign(form, draft.form)
      restored.value = draft.entries
      showPhone(draft.phone)
    }
    await Promise.all([phoneEntry.initPhoneConfig(), loadFields()])
    if (!draft) {
      // Asked before the key is applied. What the search fills in then becomes the new starting
      // point, unless the user has already entered something: a new starting point would hide
      // that. A restored draft sets none, so it still counts as entered.
      const isUntouched = !isDirty.value
      applyRouteKey(routeKey)
      if (isUntouched) untouched.value = entered()
    } else if (phone.value.value === draft.phone.value) {
      // The way may be one that only the project's rules offer.
      showPhone(draft.phone)
    }
    // Set last, which is what lets the watcher below begin to store drafts.
    draftKey = routeKey
  }

  /** Known once the form is ready: what it loads is no draft yet. */
  let draftKey: string | undefined
  watchDebounced(
    [form, phone, fields],
    () => {
      if (draftKey === undefined) return
      // Back at its starting content, the form has nothing worth restoring.
      if (!isDirty.value) return customerDraft.remove()
      const { value, area, way } = phone.value
      customerDraft.set({
        routeKey: draftKey,
        form: { ...form },
        phone: { value, areaCode: area.internationalAreaCode, wayLabel: way?.label ?? '' },
        entries: entries(),
      })
    },
    { debounce: 400, deep: true },
  )
  function dropDraft() {
    // The key goes first: a debounced write that is still pending then finds none and cannot bring
    // the draft back.
    draftKey = undefined
    customerDraft.remove()
  }

  function takePeople(whom: 'owner' | 'collaborators', users: readonly Person[]) {
    // The current owner is included, so a name is also found when that person becomes a
    // collaborator.
    const known = [{ userId: form.consultantId, userName: form.consultantName }, ...form.collaborators]
    // The list loads page by page, so it may not hold those who were chosen before.
    const chosen = users.map(({ userId, userName }) => ({
      userId: String(userId),
      userName: userName || (known.find(one => sameId(one.userId, userId))?.userName ?? ''),
    }))
    if (whom === 'collaborators') {
      // The choice replaces the collaborators, except one who is hidden as the current owner. With
      // 8 as collaborator and then as owner, 8 is left out; when 7 becomes the owner, 8 is a
      // collaborator again.
      form.collaborators = [...form.collaborators.filter(isOwner), ...chosen]
      return
    }
    // An empty choice clears the owner, and validation then asks for one.
    form.consultantId = chosen[0]?.userId ?? ''
    form.consultantName = chosen[0]?.userName ?? ''
    delete errors.value.consultantId
  }

  // To be called after each change of the number by the user; phoneEntry does not clear these
  // marks itself.
  function phoneChanged() {
    routeKeyFullPhoneUnsupported.value = false
    delete errors.value.phone
  }

  // Returns the first problem in this order and leaves `errors` untouched. The mark for an
  // unsupported whole number is not consulted; the value has to fail by itself.
  function validateFields(): FormProblem | undefined {
    if (!form.cusName.trim()) return { row: 'cusName', message: '请填写客户名' }
    if (!getSubmitCustomerPhone(phone.value)) return { row: 'phone', message: '请填写手机号' }
    const wrong = validatePhoneValue(phone.value)
    if (wrong) return { row: 'phone', message: wrong }
    if (!form.consultantId) return { row: 'consultantId', message: '请选择归属销售' }
    const problem = validatePortraitFields(fields.value)
    return problem && { row: problem.field.fieldName, ...problem }
  }

  /** The new customer's id; nothing when the form stays. */
  async function send(): Promise<string | undefined> {
    // The draft's entries can only be sent with their fields.
    if (restored.value) await fieldsLoaded
    const { area, way } = phone.value
    // Only an explicit false lets the creation go on. The check runs on each try, so a customer
    // who was stored although the answer got lost is found, not created twice.
    if ((await duplicates.checkDuplicateCustomerByPhone(true)) !== false) return
    // The automatic virtual way is sent without an area code. The collaborators come from the
    // computed list, so the owner is never sent as both.
    const customer = {
      avatar: form.avatar,
      cusName: form.cusName.trim(),
      cusPhone: getSubmitCustomerPhone(phone.value),
      internationalAreaCode: way?.value === virtualAutoWay.value ? '' : area.internationalAreaCode,
      consultantId: form.consultantId,
      collaboratorIds: collaborators.value.map(({ userId }) => userId),
      intentLevel: form.intentLevel,
      tags: buildTags(fields.value),
    }
    const { error, data } = await masked('提交中', () => createCustomer(customer))
    if (error || !data) return void showToast(error?.msg || '提交失败')
    // Somebody registered the number after the check. The customer is shown as a duplicate, and
    // form and draft stay.
    if (data.exists) return void duplicates.take([data as PhoneMatch])
    // Reached only once the customer is stored; each earlier return keeps the draft.
    dropDraft()
    return data.vorId
  }

  return {
    ...duplicates,
    collaborators,
    dropDraft,
    errors,
    fields,
    fieldsState,
    form,
    init,
    intentOptions,
    isDirty,
    loadFields,
    phoneChanged,
    phoneEntry,
    routeKeyFullPhoneUnsupported,
    send,
    showFullPhoneUnsupportedModal,
    takePeople,
    validateFields,
  }
}
