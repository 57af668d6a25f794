/*
 * Loads the communication types for the salesperson in mainUserId and holds which are picked. A
 * change of the id starts a load that moves status along, and the placeholder, the tap and the
 * blocking reason follow from status. Choices are stored per salesperson, so returning to an
 * earlier id brings its choice back.
 */
import { computed, reactive, ref, watch, type Ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { getUserCommunicationTypes } from './api'

/** By state: the field's placeholder, and why the order can't be created. */
const texts = {
  noSaler: ['请先选择主销', '请先选择主销'],
  failed: ['加载失败，点击重试', '沟通类型加载失败，请点击重试'],
  loading: ['加载中...', '沟通类型加载中，请稍后'],
  none: ['暂无可用类型', '当前主销暂无可用沟通类型，请先配置'],
  ready: ['请选择', '请选择沟通类型'],
}

/** The communication types of the main salesperson, and the choice among them. */
export function useCommunicationTypes(mainUserId: Ref<string>) {
  const status = ref<keyof typeof texts>('noSaler')
  const options = ref<{ label: string; value: string }[]>([])
  const choices = reactive<Record<string, string[]>>({})
  const chosen = computed({
    get: () => choices[mainUserId.value] ?? [],
    set: codes => void (choices[mainUserId.value] = codes),
  })
  const visible = ref(false)
  const { begin } = useLatest()

  async function getCommunicationTypes() {
    const isLatest = begin()
    options.value = []
    visible.value = false
    status.value = mainUserId.value ? 'loading' : 'noSaler'
    if (!mainUserId.value) return
    const { error, data } = await getUserCommunicationTypes(mainUserId.value)
    if (!isLatest()) return
    options.value = (Array.isArray(data) ? data : []).map(({ name, code }) => ({ label: name, value: code }))
    // A sole option is picked at once. The setter writes under the current id, which is still the
    // requested one after the isLatest check.
    if (options.value.length === 1) chosen.value = [options.value[0].value]
    status.value = error ? 'failed' : options.value.length ? 'ready' : 'none'
  }
  // Sync, so the old options are gone as soon as the id changes; a later flush would let problem
  // check the new choice against them.
  watch(mainUserId, getCommunicationTypes, { immediate: true, flush: 'sync' })

  const labelOf = (code: string) => options.value.find(({ value }) => value === code)?.label

  function openPicker() {
    if (status.value === 'failed') void getCommunicationTypes()
    else if (status.value === 'ready') visible.value = true
    else showToast(texts[status.value][1])
  }

  return reactive({
    options,
    chosen,
    visible,
    openPicker,
    placeholder: computed(() => texts[status.value][0]),
    text: computed(() => chosen.value.map(labelOf).filter(Boolean).join('、')),
    problem: computed(() => {
      const isOffered = (code: string) => options.value.some(({ value }) => value === code)
      // With A and B chosen but only A offered, this gives the status text.
      return chosen.value.length && chosen.value.every(isOffered) ? '' : texts[status.value][1]
    }),
  })
}
