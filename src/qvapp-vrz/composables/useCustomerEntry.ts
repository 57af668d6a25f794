import { computed, reactive, ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { masked } from '@/platform/masked'
import { type Query, queryText } from '@/platform/pages'
import { dataOf } from '@/qv-base/http/dataOf'
import { deepClone } from '@/utils/deepClone'
import type { CustomerSwitch, CustomFieldGroup } from '../components/customFromItem/fields'
import { checkCustomForm, type FormCheckOptions } from '../components/customFromItem/formCheck'
import { formValuesText } from '../components/customFromItem/formValuesText'
import { customerCenterApi } from '../util/api/customerCenter'

interface EntryOptions {
  /** The title of an existing customer's form. */
  editTitle?: string
  /** Further parameters of the form request, for a new or an existing customer. */
  loadParams?(isNew: boolean): object
}

const phonesOf = (groups: readonly CustomFieldGroup[]) =>
  String(groups[0]?.data?.find(field => field.colName === 'phone')?.fieldValue ?? '')

/** What the consultant's and the manager's customer form share: loading, the customer switch, checks and saving. */
export function useCustomerEntry({ editTitle = '完善资料', loadParams }: EntryOptions = {}) {
  const ids = reactive<{ oppId?: string; cusId?: string }>({})
  const isAdd = ref(false)
  const title = ref(editTitle)
  let loadedPhones = ''
  let savedValues = formValuesText([])

  const form = useLoad(
    async (isNew: boolean): Promise<CustomFieldGroup[]> => {
      const params = isNew ? { followType: 40 } : { ...ids, followType: 50 }
      return dataOf(await customerCenterApi.getCusDetail({ ...params, ...loadParams?.(isNew) }))?.form ?? []
    },
    {
      onLoaded(groups) {
        loadedPhones = phonesOf(groups)
        savedValues = formValuesText(groups)
      },
    },
  )
  const groups = computed(() => form.data ?? [])

  return reactive({
    ids,
    isAdd,
    title,
    form,
    groups,
    /** Takes `type`, `oppId` and `cusId`. */
    readQuery(query: Query) {
      isAdd.value = queryText(query, 'type') === 'add'
      ids.oppId = queryText(query, 'oppId') || undefined
      ids.cusId = queryText(query, 'cusId') || undefined
      if (isAdd.value) title.value = '录入客户'
    },
    load: () => form.load(isAdd.value),
    /** The form's `callBack`. It also receives chosen follow types, which name no customer. */
    async switchCustomer(customer: Partial<CustomerSwitch>) {
      if (!customer?.oppId) return
      Object.assign(ids, { oppId: customer.oppId, cusId: customer.cusId })
      title.value = customer.title ?? title.value
      await form.load(false)
    },
    hasUnsavedInput: () => formValuesText(groups.value) !== savedValues,
    hasChangedPhones: () => phonesOf(groups.value) !== loadedPhones,
    check: (options: FormCheckOptions = {}) =>
      checkCustomForm(groups.value, { phones: true, normaliseId: true, ...options }),
    /** Resolves to the saved customer's `oppId`. It rejects on failure, and the form keeps what was typed. */
    async save(fields: object = {}) {
      const body = { ...ids, data: deepClone(groups.value), ...fields }
      const { data } = await masked('', () => customerCenterApi.saveCus(body))
      savedValues = formValuesText(body.data)
      return data?.oppId ?? ids.oppId
    },
  })
}
