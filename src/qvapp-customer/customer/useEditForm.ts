import { computed, ref, shallowRef } from 'vue'
import {
  fetchCustomerPhoneDetailApi,
  fetchIntentLevelsApi,
  getCustomerDetail,
  getSceneFieldConfig,
  updateCustomerPhoneV2Api,
  type CustomerPhone,
  type CustomerRecord,
  type CustomerTag,
  type VorId,
} from '@/api/customerApi'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { events } from '@/platform/events'
import { hideLoading, showLoading, showToast } from '@/platform/dialogs'
import { customerEvents } from '@/utils/customerEvents'
import { normalizeAreaCode, resolvePhoneWay, validatePhoneValue } from '@/utils/phoneWay'
import {
  applyCustomerTagsToPortrait,
  chosenValues,
  normalizeField,
  validatePortraitFields,
  type FieldConfig,
  type PortraitField,
} from '@/utils/portraitFields'
import { analyticsEvents } from '@/utils/qt-analytics'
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

const isGender = ({ fieldCode, fieldName }: FieldConfig) =>
  fieldCode === 'gender' || Boolean(fieldName?.includes('性别'))
const genders = ['未知', '男', '女']

interface MergeState {
  target: CustomerRecord
  /** The number for which the target was chosen. */
  key: string
}

export function useEditForm() {
  const vorId = ref<VorId>('')
  const status = ref<'loading' | 'failed' | 'ready'>('loading')
  const failure = ref('')
  const form = ref<BaseForm>(baseFormOf({ vorId: '' }))
  const loaded = shallowRef({ form: form.value, phoneKey: '', tags: [] as CustomerTag[] })
  const ownerName = ref('')
  const intentLevels = ref<{ value: string; label: string }[]>([])
  const fields = ref<PortraitField[]>([])
  const phoneEntry = usePhoneWay()
  const { phone } = phoneEntry
  const duplicates = usePhoneDuplicates(phoneEntry, () => vorId.value)
  const merge = shallowRef<MergeState>()
  const errors = ref<Record<string, string>>({})
  let untouched = ''

  const stateOf = () =>
    JSON.stringify([
      form.value,
      phone.value.value,
      phone.value.area.value,
      fields.value.map(({ value, otherValue }) => [value, otherValue]),
    ])
  const isDirty = () => status.value === 'ready' && stateOf() !== untouched

  const isPhoneChanged = computed(() => getPhoneDuplicateCheckKey(phone.value) !== loaded.value.phoneKey)

  function showPhone({ cusPhone, internationalAreaCode }: CustomerPhone) {
    const resolved = resolvePhoneWay(cusPhone, { stored: true })
    const isVirtual = resolved.wayLabel.includes('虚拟')
    const stored = isVirtual ? '' : normalizeAreaCode(internationalAreaCode)
    phoneEntry.chooseArea(stored || resolved.internationalAreaCode || '0086')
    phoneEntry.applyWayConfigByLabel(resolved.wayLabel, { clear: false, fetch: false })
    phoneEntry.set(String(cusPhone ?? '').trim())
  }

  async function load(id: VorId) {
    vorId.value = id
    status.value = 'loading'
    try {
      if (!id) throw { msg: '客户参数缺失' }
      const [number, record, config, levels] = await Promise.all([
        fetchCustomerPhoneDetailApi({ vorId: id }),
        getCustomerDetail(id, { isShowToast: 'none' }),
        getSceneFieldConfig({ scene: 'edit_cus' }),
        fetchIntentLevelsApi(),
        phoneEntry.initPhoneConfig(),
      ])
      if (number.error) throw { msg: number.error.msg || '获取手机号失败' }
      if (config.error) throw config.error
      take(record.data, number.data ?? {}, config.data ?? [])
      const names = (levels.data ?? []).map(level => String(typeof level === 'string' ? level : level.value))
      intentLevels.value = names.map(value => ({ value, label: value }))
      status.value = 'ready'
      untouched = stateOf()
    } catch (error) {
      failure.value = (error as { msg?: string })?.msg || '客户信息加载失败'
      status.value = 'failed'
    }
  }

  function take(record: CustomerRecord, number: CustomerPhone, config: FieldConfig[]) {
    const tags = tagsOf(record)
    const gender = config.find(isGender)?.fieldName
    // Some records hold the gender as a code of their own only.
    if (gender && !tags.some(tag => tag.tagName === gender) && record.gender !== undefined)
      tags.push({ tagName: gender, tagValue: genders[Number(record.gender)] })
    form.value = baseFormOf(record)
    ownerName.value = ownerNameOf(record)
    showPhone(number)
    loaded.value = { form: { ...form.value }, phoneKey: getPhoneDuplicateCheckKey(phone.value), tags }
    fields.value = applyCustomerTagsToPortrait(
      portraitConfig(config).map(field => normalizeField(field, { required: isGender(field) ? 1 : 0 })),
      tags,
    )
  }

  function validate(): FormProblem | undefined {
    if (!form.value.cusName.trim()) return { row: 'cusName', message: '请填写客户姓名' }
    if (isPhoneChanged.value) {
      const isEmpty = !getSubmitCustomerPhone(phone.value)
      const message = isEmpty ? '请输入手机号' : validatePhoneValue(phone.value)
      if (message) return { row: 'phone', message }
    }
    const gender = fields.value.find(field => isGender(field) && !chosenValues(field).length)
    if (gender) return { row: gender.fieldName, message: '请选择客户性别', field: gender }
    const problem = validatePortraitFields(fields.value)
    return problem && { row: problem.field.fieldName, ...problem }
  }

  const isMerging = () => merge.value?.key === getPhoneDuplicateCheckKey(phone.value)

  /** How many pages to go back; 0: the form stays. */
  async function save(): Promise<number> {
    const target = isMerging() ? merge.value!.target : undefined
    if (!target && isPhoneChanged.value && (await duplicates.checkDuplicateCustomerByPhone(true))) return 0
    const edited = {
      vorId: vorId.value,
      newPhone: getSubmitCustomerPhone(phone.value),
      internationalAreaCode: phone.value.area.internationalAreaCode || '0086',
      form: form.value,
      loadedForm: loaded.value.form,
      fields: fields.value,
      loadedTags: loaded.value.tags,
    }
    showLoading({ title: target ? '合并中' : '保存中', mask: true })
    const { error } = await updateCustomerPhoneV2Api(target ? mergeBody(edited, target) : updateBody(edited))
    hideLoading()
    if (error) {
      showToast(error.msg || '保存失败')
      return 0
    }
    showToast({ title: target ? '合并成功' : '保存成功', icon: 'success' })
    analyticsEvents.CustomerDetail.successModifyPhoneNumber()
    events.emit(
      customerEvents.UpdateCustomerList,
      target
        ? { action: 'remove', vorId: vorId.value, id: '', updateId: target.vorId }
        : { action: 'update', vorId: '', id: vorId.value, updateId: vorId.value },
    )
    untouched = stateOf()
    return target ? 2 : 1
  }

  /** Loads the customer to merge into; true: the next save merges. */
  async function chooseMergeTarget(targetId: VorId): Promise<boolean> {
    analyticsEvents.CustomerDetail.confirmMergeCustomer()
    showLoading({ title: '获取客户信息中', mask: true })
    const answer = await getCustomerDetail(targetId, { isShowToast: 'none' }).catch(error => error)
    hideLoading()
    if (!answer?.data?.vorId) {
      showToast(answer?.msg || answer?.message || '获取合并客户详情失败')
      return false
    }
    merge.value = { target: answer.data, key: getPhoneDuplicateCheckKey(phone.value) }
    duplicates.duplicateCustomerDialog.visible = false
    return true
  }

  return {
    ...duplicates,
    chooseMergeTarget,
    errors,
    failure,
    fields,
    form,
    intentLevels,
    isDirty,
    load,
    ownerName,
    phoneEntry,
    save,
    status,
    validate,
    vorId,
  }
}
