/*
 * Holds the state of the form that edits a customer or merges it into another. `customer.load`
 * fetches everything the form needs, fills it and keeps a snapshot in `loaded`; validation and
 * saving compare with that snapshot to tell whether the number was touched. Choosing a merge
 * target stores it with the number entered at that moment, and `save` merges as long as that
 * number still stands. Otherwise a changed number is checked for duplicates before the update. A
 * finished save tells the customer lists which row to renew or remove.
 */
import { computed, ref, shallowRef } from 'vue'
import {
  fetchCustomerPhoneDetailApi,
  fetchIntentLevelsApi,
  getCustomerDetail,
  getSceneFieldConfig,
  setCustomerValid,
  updateCustomerPhoneV2Api,
  type CustomerPhone,
  type CustomerRecord,
  type VorId,
} from '@/api/customerApi'
import { useLoad } from '@/composables/useLoad'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { events } from '@/platform/events'
import { showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { failureText, isRefusal, isUnanswered } from '@/qv-base/http/failure'
import { customerEvents } from '@/utils/customerEvents'
import { normalizeAreaCode, resolvePhoneWay, validatePhoneValue } from '@/utils/phoneWay'
import {
  applyCustomerTagsToPortrait,
  chosenValues,
  hasAnswers,
  isGenderField,
  normalizeField,
  validatePortraitFields,
  type FieldConfig,
  type FieldTag,
  type PortraitField,
} from '@/utils/portraitFields'
import { analyticsEvents } from '@/utils/qt-analytics'
import { listOf } from '@/qv-base/http/dataOf'
import {
  baseFormOf,
  mergeBody,
  ownerNameOf,
  portraitConfig,
  tagsOf,
  updateBody,
  type BaseForm,
} from './editRecord'
import type { FormProblem } from './useFormProblem'
import { getPhoneDuplicateCheckKey, getSubmitCustomerPhone, usePhoneDuplicates } from './usePhoneDuplicates'

/**
 * The index is the record's gender code: 1 is 男, 2 is 女. Code 0 gives an empty text, which counts
 * as not known.
 */
const genders = ['', '男', '女']

/**
 * The target is kept when the number changes, but is used just while the number matches `key`.
 */
interface MergeState {
  target: CustomerRecord
  /** The number for which the target was chosen. */
  key: string
}

export function useEditForm() {
  const vorId = ref<VorId>('')
  const form = ref<BaseForm>(baseFormOf({ vorId: '' }))
  // The state to compare with when saving. It is replaced as a whole by each load.
  const loaded = shallowRef({ form: form.value, phoneKey: '', areaCode: '', tags: [] as FieldTag[] })
  const ownerName = ref('')
  const intentLevels = ref<{ value: string; label: string }[]>([])
  const fields = ref<PortraitField[]>([])
  const phoneEntry = usePhoneWay()
  const { phone } = phoneEntry
  const duplicates = usePhoneDuplicates(phoneEntry, { ownId: () => vorId.value, checksEveryWay: true })
  const merge = shallowRef<MergeState>()
  const errors = ref<Record<string, string>>({})
  // Everything the user can change, as plain values that can be compared. Until the customer is
  // ready it is undefined, so the blank form isn't mistaken for an entry.
  const entered = () =>
    customer.status === 'ready'
      ? [
          form.value,
          phone.value.value,
          phone.value.area.value,
          fields.value.map(({ value, otherValue }) => [value, otherValue]),
        ]
      : undefined

  // Compares keys, not the text of the field, against the key taken right after loading.
  const isPhoneChanged = computed(() => getPhoneDuplicateCheckKey(phone.value) !== loaded.value.phoneKey)

  function showPhone({ cusPhone, internationalAreaCode }: CustomerPhone) {
    const resolved = resolvePhoneWay(cusPhone, { stored: true })
    const isVirtual = resolved.wayLabel.includes('虚拟')
    // A virtual number ignores its stored area. For others the stored area comes first, then the
    // one found from the number, then 0086.
    const stored = isVirtual ? '' : normalizeAreaCode(internationalAreaCode)
    phoneEntry.chooseArea(stored || resolved.internationalAreaCode || '0086')
    phoneEntry.applyWayConfigByLabel(resolved.wayLabel, { clear: false, fetch: false })
    phoneEntry.set(String(cusPhone ?? '').trim())
  }

  async function fetchCustomer(id: VorId) {
    // Set ahead of the requests, so the duplicate check and `save` refer to the customer asked for
    // last.
    vorId.value = id
    if (!id) throw { msg: '客户参数缺失' }
    // The phone settings are awaited here although their result isn't used: `showPhone` runs after
    // this and works on them.
    const [number, record, config, levels] = await Promise.all([
      fetchCustomerPhoneDetailApi({ vorId: id }),
      getCustomerDetail(id, { isShowToast: 'none' }),
      getSceneFieldConfig({ scene: 'edit_cus' }),
      fetchIntentLevelsApi(),
      phoneEntry.initPhoneConfig(),
    ])
    // The number, the fields and the record are required, and the first one missing ends the load.
    // The intent levels are not checked, so the form opens without them.
    if (number.error) throw { msg: number.error.msg || '获取手机号失败' }
    if (config.error) throw config.error
    if (!record.data) throw new Error('客户信息加载失败')
    return {
      record: record.data,
      number: number.data ?? {},
      config: listOf(config.data),
      levels: levels.data,
    }
  }
  const customer = useLoad(fetchCustomer, {
    fallbackError: '客户信息加载失败',
    onLoaded({ record, number, config, levels }) {
      fillForm(record, number, config)
      // Levels come as texts or as objects with a `value`. An entry without one becomes an empty
      // list, which `flatMap` drops.
      const names = (Array.isArray(levels) ? levels : [])
        .flatMap(level => (typeof level === 'string' ? level : level?.value) ?? [])
        .map(String)
      intentLevels.value = names.map(value => ({ value, label: value }))
    },
  })

  function fillForm(record: CustomerRecord, number: CustomerPhone, config: FieldConfig[]) {
    const tags = tagsOf(record)
    // The code is used just where no tag holds a gender, so a tag saying 未知 is kept. Code 2
    // without such a tag adds one with 女.
    const gender = config.find(isGenderField)?.fieldName
    // Some records hold the gender as a code of their own only.
    if (gender && !tags.some(tag => tag.tagName === gender && tag.tagValue) && genders[record.gender ?? 0])
      tags.push({ tagName: gender, tagValue: genders[Number(record.gender)] })
    form.value = baseFormOf(record)
    ownerName.value = ownerNameOf(record)
    showPhone(number)
    // Taken after `showPhone`, because the key must describe the number as the form shows it. The
    // form is copied, since its fields are edited in place and would otherwise change the snapshot
    // too.
    loaded.value = {
      form: { ...form.value },
      phoneKey: getPhoneDuplicateCheckKey(phone.value),
      areaCode: normalizeAreaCode(number.internationalAreaCode),
      tags,
    }
    // The customer's gender is the one field made required here; the others are set to optional.
    fields.value = applyCustomerTagsToPortrait(
      portraitConfig(config).map(field => normalizeField(field, { required: isGenderField(field) ? 1 : 0 })),
      tags,
    ).filter(hasAnswers)
  }

  // Returns the first problem, in the order name, number, gender, other fields. An untouched
  // number isn't checked, so a stored masked one doesn't block saving.
  function validate(): FormProblem | undefined {
    if (!form.value.cusName.trim()) return { row: 'cusName', message: '请填写客户姓名' }
    if (isPhoneChanged.value) {
      const isEmpty = !getSubmitCustomerPhone(phone.value)
      const message = isEmpty ? '请输入手机号' : validatePhoneValue(phone.value)
      if (message) return { row: 'phone', message }
    }
    // Comes before the general check, so that a missing gender gets its own message.
    const gender = fields.value.find(field => isGenderField(field) && !chosenValues(field).length)
    if (gender) return { row: gender.fieldName, message: '请选择客户性别', field: gender }
    const problem = validatePortraitFields(fields.value)
    return problem && { row: problem.field.fieldName, ...problem }
  }

  // Entering another number after choosing a target ends the merge; going back to the first number
  // revives it. Without a target this compares undefined with a key and is false.
  const isMerging = () => merge.value?.key === getPhoneDuplicateCheckKey(phone.value)

  /** A merge without an answer may have been made: this customer is gone then. */
  const isMerged = () => getCustomerDetail(vorId.value, { isShowToast: 'none' }).then(() => false, isRefusal)

  /** Returns how many pages to go back; 0 keeps the form open. */
  async function save(): Promise<number> {
    // Read once at the start, so the whole save stays either a merge or an update while it waits.
    // A merge skips the duplicate check, as its number may well belong to the target.
    const target = isMerging() ? merge.value!.target : undefined
    if (!target && isPhoneChanged.value && (await duplicates.checkDuplicateCustomerByPhone(true))) return 0
    // The form doesn't know every area. An untouched number keeps its own.
    const areaCode = isPhoneChanged.value ? '' : loaded.value.areaCode
    // An untouched number with area 001 sends 001. A changed one, or one stored without an area,
    // sends the area chosen in the form.
    const edited = {
      vorId: vorId.value,
      newPhone: getSubmitCustomerPhone(phone.value),
      internationalAreaCode: areaCode || phone.value.area.internationalAreaCode || '0086',
      form: form.value,
      loadedForm: loaded.value.form,
      fields: fields.value,
      loadedTags: loaded.value.tags,
    }
    const { error } = await masked(target ? '合并中' : '保存中', async () => {
      // Lists hide invalid customers, so a valid one would be lost in them.
      if (target?.valid === 0 && customer.data?.record.valid !== 0)
        await setCustomerValid({ vorId: target.vorId, valid: true })
      return updateCustomerPhoneV2Api(target ? mergeBody(edited, target) : updateBody(edited))
    })
    // An error passes as success on three conditions: it is a merge, no answer came, and the
    // lookup of this customer is refused. If the lookup fails for another reason, the merge counts
    // as failed.
    if (error && !(target && isUnanswered(error) && (await isMerged()))) {
      showToast(error.msg || '保存失败')
      return 0
    }
    showToast({ title: target ? '合并成功' : '保存成功', icon: 'success' })
    analyticsEvents.CustomerDetail.successModifyPhoneNumber()
    // After a merge the lists drop this customer's row and renew the target's; after an update
    // they renew this customer's own.
    events.emit(
      customerEvents.UpdateCustomerList,
      target
        ? { action: 'remove', vorId: vorId.value, id: '', updateId: target.vorId }
        : { action: 'update', vorId: '', id: vorId.value, updateId: vorId.value },
    )
    return target ? 2 : 1
  }

  async function fetchTarget(vorId: VorId): Promise<CustomerRecord> {
    const { data } = await getCustomerDetail(vorId, { isShowToast: 'none' })
    // An empty record is treated as a failure. It has no text of its own, and `chooseMergeTarget`
    // supplies the fallback.
    if (!Object.keys(data ?? {}).length) throw { msg: '' }
    if (!phone.value.value.includes('*')) return { ...data, vorId }
    // Hidden digits must not replace the target's whole number.
    const number = await fetchCustomerPhoneDetailApi({ vorId })
    if (number.error) throw number.error
    // `vorId` is written last because the record may lack it, and the merge needs it.
    return { ...data, cusPhone: number.data?.cusPhone, vorId }
  }

  /** Loads the customer to merge into; true: the next save merges. */
  async function chooseMergeTarget(targetId: VorId): Promise<boolean> {
    analyticsEvents.CustomerDetail.confirmMergeCustomer()
    try {
      const target = await masked('获取客户信息中', () => fetchTarget(targetId))
      // Set once the target has been loaded, so a failed lookup leaves an earlier choice as it
      // was.
      merge.value = { target, key: getPhoneDuplicateCheckKey(phone.value) }
    } catch (thrown) {
      showToast(failureText(thrown, '获取合并客户详情失败'))
      return false
    }
    // Closed on success alone; after a failure the dialog stays as it is.
    duplicates.duplicateCustomerDialog.visible = false
    return true
  }

  return {
    ...duplicates,
    chooseMergeTarget,
    customer,
    entered,
    errors,
    fields,
    form,
    intentLevels,
    merge,
    ownerName,
    phoneEntry,
    save,
    validate,
    vorId,
  }
}
