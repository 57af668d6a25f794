/*
 * Holds the state behind a popup that edits the prompt words of one speech item. An openpop event
 * stores the item, then starts the release check and the reading of the words side by side; the
 * popup opens only once words have come. Edits change the shared lists in place, and confirm sends
 * both lists whole. Tokens from useLatest keep answers for an earlier item from changing the state
 * of the current one. The release status locks the words, while the approval flag keeps the popup
 * open after a save.
 */
import { computed, reactive, ref } from 'vue'
import {
  approvalRunning,
  checkModelRelease,
  getModelBySpeechId,
  getVoiceSysConfig,
  saveRuleMap,
  type RuleMapEntry,
} from '@/api/speechModelApi'
import { useLatest } from '@/composables/useLatest'
import { stay, useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { events, useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { usePage } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { hasWords, readRuleWords, type ListName, type RuleWords, type SpeechItemRef } from './ruleWords'

const noWords = (): RuleWords => ({
  hasLabel: 0,
  algorithm: '',
  positiveRuleMapList: [],
  negativeRuleMapList: [],
})

/** The words of one speech item, changed here and saved as a whole. */
export function useRuleEditor() {
  const page = usePage()
  const visible = ref(false)
  const item = ref<SpeechItemRef>({ speechId: '' })
  const words = reactive(noWords())
  /** What the server answered, or "sendSuccess" after a change that needs approval. */
  const status = ref('')
  const statusError = ref('')
  /** Until the server has answered, a change might be refused. */
  const isChecking = ref(false)
  const isApproval = ref(false)
  const { begin } = useLatest()

  async function readApproval(modelCategory: number, isLatest: () => boolean) {
    try {
      const { data } = await getVoiceSysConfig(item.value.voiceApiPrefix)
      const kinds = data?.modelApprovalCfg?.modelCategoryList ?? []
      // Both sides become numbers because the settings may hold strings: "1" and ["3"] with
      // category 3 give true.
      if (isLatest())
        isApproval.value =
          Number(data?.modelApproval) === 1 && kinds.map(Number).includes(Number(modelCategory))
    } catch (error) {
      reportError('approval of model changes', error)
    }
  }

  async function readRelease(isLatest: () => boolean) {
    const { speechId, voiceApiPrefix } = item.value
    statusError.value = ''
    isChecking.value = true
    try {
      const { data: model } = await getModelBySpeechId(speechId, voiceApiPrefix)
      // The finally block still ends the check on this early return, and status keeps its value.
      if (!isLatest() || !model) return
      // Not awaited, so the release check does not wait for the settings; readApproval catches its
      // own failures.
      void readApproval(model.modelCategory, isLatest)
      const operator = getUserInfoSync().name ?? ''
      const { data } = await checkModelRelease({ modelId: model.id, operator }, voiceApiPrefix)
      if (isLatest()) status.value = data ?? ''
    } catch (error) {
      reportError('release of the model', error)
      // Only the server's answer locks the words.
      if (isLatest()) statusError.value = failureText(error, '审批状态加载失败')
    } finally {
      // A newer check owns the flag by then, so an outdated one must not switch it off.
      if (isLatest()) isChecking.value = false
    }
  }
  const retryStatus = () => readRelease(begin())

  async function openpopHandler(asked: SpeechItemRef) {
    // Each page on the stack has this view; the one that the person sees opens it.
    if (!page.shown.value) return
    const isLatest = begin()
    item.value = asked
    // Both values belong to the item before and would otherwise lock this one, or keep its popup
    // open, until new answers came.
    status.value = ''
    isApproval.value = false
    void readRelease(isLatest)
    const found = await readRuleWords(asked)
    if (!isLatest() || !found || !hasWords(found)) return
    // Filled in place, because the caller holds this same reactive object; a new one would not
    // reach it.
    Object.assign(words, found)
    visible.value = true
    events.emit('hidepagecomponent')
  }
  useEvent('openpop', asked => void openpopHandler(asked))

  const addItemAction = (list: ListName, entry: RuleMapEntry) => void words[list].push(entry)
  const editItemAction = (list: ListName, entry: RuleMapEntry, index: number) =>
    void words[list].splice(index, 1, entry)
  function deleteItem(list: ListName, index: number) {
    if (list === 'positiveRuleMapList' && words[list].length <= 1)
      return showToast({ title: '提示词不能少于1个', mask: true })
    words[list].splice(index, 1)
  }

  const { save: confirm, busy } = useSave(
    async () => {
      // Read before the await, since another opening replaces item.value. Comparing the two
      // afterwards tells whether the popup still shows the item that was saved.
      const saved = item.value
      const { speechId, voiceApiPrefix } = saved
      const { hasLabel, positiveRuleMapList, negativeRuleMapList } = words
      const rule = { speechId, hasLabel, positiveRuleMapList, negativeRuleMapList }
      const { code } = await masked('', () => saveRuleMap(rule, voiceApiPrefix))
      // A refused save announces nothing and leaves the status alone, so the person can try again.
      if (!isOk(code)) return
      // Goes out even when another item is open by now, because the words were saved all the same.
      events.emit('reflashRule', { hasLabel, voiceApiPrefix })
      // Another item may be open by now.
      if (!isApproval.value || item.value !== saved) return true
      status.value = 'sendSuccess'
      return stay
    },
    { visible },
  )

  /** A model whose last change is not decided yet takes no other. */
  const isLocked = computed(() => [approvalRunning, 'sendSuccess'].includes(status.value))
  return {
    visible,
    words,
    status,
    statusError,
    isChecking,
    retryStatus,
    isApproval,
    isLocked,
    busy,
    openpopHandler,
    addItemAction,
    editItemAction,
    deleteItem,
    confirm,
  }
}
