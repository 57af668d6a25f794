import { computed, provide, reactive, ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { masked } from '@/platform/masked'
import { type Query, queryText } from '@/platform/pages'
import { dataOf } from '@/qv-base/http/dataOf'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { deepClone } from '@/utils/deepClone'
import { type CustomerSwitch, type CustomFieldGroup, fieldsOf } from '../components/customFromItem/fields'
import { checkCustomForm, type FormCheckOptions } from '../components/customFromItem/formCheck'
import { formValuesText } from '../components/customFromItem/formValuesText'
import { freeNumbersKey } from '../components/customFromItem/usePhoneRows'
import { crmApi } from '../util/api/crm'
import { customerCenterApi } from '../util/api/customerCenter'

interface EntryOptions {
  /** The title of an existing customer's form. */
  editTitle?: string
  /** Further parameters of the form request, for a new or an existing customer. */
  loadParams?(isNew: boolean): object
}

type Groups = readonly CustomFieldGroup[]
const valueOf = (groups: Groups, colName: string) =>
  String(fieldsOf(groups).find(field => field.colName === colName)?.fieldValue ?? '').trim()
const phonesOf = (groups: Groups) => valueOf(groups.slice(0, 1), 'phone')
const firstPhoneOf = (groups: Groups) => valueOf(groups, 'phone').split(',')[0]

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
  const freeNumbers = new Set<string>()
  provide(freeNumbersKey, freeNumbers)

  const firstPhone = () => firstPhoneOf(groups.value)
  /** Who has the new customer's number; nobody, once the form has found it free. */
  const owners = useLoad(async () => {
    const owner = dataOf(await crmApi.checkPhone(firstPhone()))
    return owner?.oppId ? [owner] : []
  })
  const create = createdOnce({
    send: customerCenterApi.saveCus,
    list: () => owners,
    key: 'oppId',
    // The number may have been changed since, to that of another customer.
    isOwn: ({ name }, { data }: { data: Groups }) =>
      firstPhoneOf(data) === firstPhone() && name?.trim() === valueOf(data, 'name'),
    update({ oppId, cusId }, body) {
      Object.assign(ids, { oppId, cusId })
      return customerCenterApi.saveCus({ ...ids, ...body })
    },
  })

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
      checkCustomForm(groups.value, {
        phones: true,
        storedPhones: loadedPhones,
        ...options,
      }),
    /** Resolves to the saved customer's `oppId`. It rejects on failure, and the form keeps what was typed. */
    async save(fields: object = {}) {
      const body = { data: deepClone(groups.value), ...fields }
      owners.data = freeNumbers.has(firstPhone()) ? [] : undefined
      const { data } = await masked('', () =>
        ids.oppId ? customerCenterApi.saveCus({ ...ids, ...body }) : create(body),
      )
      savedValues = formValuesText(body.data)
      return data?.oppId ?? ids.oppId
    },
  })
}
