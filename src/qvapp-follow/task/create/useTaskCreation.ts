/*
 * Holds the state of the form for a new task and takes it from filter fields through an estimate
 * to the created task. Changing the customer type swaps the conditions and loads the fields that
 * they are checked against. Edits to the selection trigger a debounced estimate, while create
 * validates the form, runs an estimate of its own and sends the task only if customers remain. The
 * opener is told after the server has accepted the task.
 */
import { watchDebounced } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import { createTask, estimateTask, getFilterMetadata } from '@/api/follow-task-api'
import { useLoad } from '@/composables/useLoad'
import { useAnswer } from '@/composables/usePageAnswer'
import { useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { checkConditions, toFilterField, type FilterCondition } from '../utils/conditions'
import {
  createBodyOf,
  emptyForm,
  estimateBodyOf,
  isAssigned,
  newToken,
  toEstimate,
  validateForm,
  type FormProblem,
} from '../utils/taskForm'

export function useTaskCreation() {
  const page = usePage()
  const form = ref(emptyForm())
  const tellOpener = useAnswer('followTaskCreated')

  const metadata = useLoad(
    async () => listOf((await getFilterMetadata(form.value.customerType)).data?.fields).map(toFilterField),
    { fallbackError: '筛选字段加载失败，请稍后重试' },
  )
  const fields = computed(() => metadata.data ?? [])
  const loadFields = async () => (await metadata.load()) || (metadata.error && showToast(metadata.error))
  /** Each customer type has fields of its own, and its conditions come back with it. */
  const conditionsOf: Record<number, FilterCondition[]> = {}
  watch(
    () => form.value.customerType,
    (type, before = 0) => {
      // The immediate first run has no earlier type and files the empty list under 0. Later, going
      // from 1 to 2 stores the list under 1, and going back to 1 finds it there.
      conditionsOf[before] = form.value.conditions
      form.value.conditions = conditionsOf[type] ?? []
      void loadFields()
    },
    { immediate: true },
  )
  // After a failed load the tap starts another one and is refused, so the user has to tap again
  // once the fields are there.
  function canPickField() {
    if (!metadata.error) return !metadata.loading
    showToast('正在重新加载筛选字段')
    void loadFields()
    return false
  }

  /** `sent` keeps the server's own figures, which decide whether the task may be created. */
  const estimate = useLoad(
    async () => {
      const body = estimateBodyOf(form.value)
      const sent = (await estimateTask(body)).data ?? {}
      return { sent, figures: toEstimate(sent, body) }
    },
    { fallbackError: '预估失败，请稍后重试' },
  )
  const estimateProblem = computed(
    () =>
      checkConditions(form.value.conditions, fields.value) ||
      (isAssigned(form.value) ? '' : '请先完整填写分配方式'),
  )
  /** Hidden while the form can't be estimated, as they belong to an earlier state of it. */
  const figures = computed(() => (estimateProblem.value ? undefined : estimate.data?.figures))
  async function runEstimate(manual = false) {
    // Background runs stay silent about an unfinished form; only a manual run says what is
    // missing.
    if (estimateProblem.value) return void (manual && showToast(estimateProblem.value))
    if (await estimate.load()) return estimate.data?.sent
    if (estimate.error) showToast(estimate.error)
  }

  function report({ message, anchor }: FormProblem) {
    showToast(message)
    page.find(`#${anchor}`)?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  }
  /** What was sent last. The server creates one task for each token, and would drop what has changed since. */
  let sent = ''
  const { save: create, busy } = useSave(
    async () => {
      if (estimate.loading) return
      const problem = validateForm(form.value, fields.value)
      if (problem) return report(problem)
      form.value.name = form.value.name.trim()
      // The token is left out of the comparison, because it would make a form with a new token
      // look like changed content.
      const { clientToken: _, ...content } = createBodyOf(form.value)
      // An unchanged retry keeps its token, so a task whose answer was lost isn't created twice.
      // The token has to be replaced before the body below is built.
      if (sent && sent !== JSON.stringify(content)) form.value.clientToken = newToken()
      sent = JSON.stringify(content)
      // Taken before the estimate is awaited, so edits made meanwhile don't slip into the request.
      const body = createBodyOf(form.value)
      const answer = await runEstimate()
      if (!answer) return
      // Written as a negated comparison so that a missing count, which becomes NaN, is refused
      // too.
      if (!(Number(answer.totalCount) > 0))
        return report({ message: '当前筛选条件下没有可创建任务的客户', anchor: 'create-task-conditions' })
      if (Number(answer.executableCount ?? answer.totalCount) <= 0)
        return report({ message: '当前分配配置下没有可生成任务的客户', anchor: 'create-task-assignments' })
      try {
        await createTask(body)
        showToast({ title: '跟进任务创建成功', icon: 'success' })
      } catch (thrown) {
        // Returns without true and without telling the opener; the form keeps its content and
        // token for another try.
        return showToast(failureText(thrown, '创建失败，请稍后重试'))
      }
      tellOpener()
      return true
    },
    { pause: 400 },
  )
  // An estimate of its own would overtake the one that the create button waits for.
  watchDebounced(
    () => JSON.stringify(estimateBodyOf(form.value)),
    () => void (busy.value || runEstimate()),
    { debounce: 400, immediate: true },
  )

  return { form, fields, canPickField, estimate, figures, runEstimate, create, busy }
}
