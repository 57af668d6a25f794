import { reactive, ref, shallowRef } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { firstText } from '@/utils/looseFields'
import { checkAnswer, currentProjectId } from '../composables/clawRequest'
import { fetchDefaultTemplate, saveTask } from '../schedule/api'
import {
  formatScheduleRule,
  pushChannelsOf,
  type ClawSchedule,
  type ClawScheduleTask,
} from '../schedule/composables/clawSchedule'
import { fetchAllTasks } from '../schedule/composables/useClawScheduleTasks'
import { saveErrorText } from '../schedule/taskErrors'
import { applyClawSchedule, blankRule, buildClawSchedule, ruleProblem, type RuleForm } from './ruleForm'

const idOf = (task: unknown) => firstText(task, 'TaskId')
/** Two tasks may differ only in when they run. */
const contentOf = (task: Omit<ClawScheduleTask, 'TaskId'>) =>
  JSON.stringify([task.Name, task.Instruction, formatScheduleRule(task), pushChannelsOf(task)])

export function useTaskForm() {
  const taskId = ref('')
  const name = ref('')
  const instruction = ref('')
  /** The form offers one; a stored task may have several. */
  const pushChannels = ref<string[]>([])
  const rule = ref(blankRule())
  /** Saved unchanged until the user picks a rule, because the form can't express every stored one. */
  const storedSchedule = shallowRef<ClawSchedule | null>()
  let templateId = ''

  function fill(task: ClawScheduleTask) {
    name.value = task.Name ?? ''
    instruction.value = task.Instruction ?? ''
    templateId = task.TemplateId ?? ''
    pushChannels.value = pushChannelsOf(task)
    Object.assign(rule.value, applyClawSchedule(task.Schedule))
    storedSchedule.value = firstText(task, 'Schedule.Expr') ? task.Schedule : null
  }

  function changeRule(change: Partial<RuleForm>) {
    Object.assign(rule.value, change)
    storedSchedule.value = null
  }

  function problem() {
    if (!name.value.trim()) return '请输入任务名称'
    if (name.value.length > 50) return '任务名称不能超过50个字符'
    if (!instruction.value.trim()) return '请输入任务描述'
    if (instruction.value.length > 10_000) return '任务描述不能超过10000个字符'
    // The service has accepted a stored interval, even one outside the form's bounds.
    const keepsInterval = storedSchedule.value && rule.value.frequencyType === 'interval'
    return (keepsInterval ? '' : ruleProblem(rule.value)) || (currentProjectId() ? '' : '请先选择项目')
  }

  /** The tasks there were before a new one is stored. */
  const tasks = useLoad(() => fetchAllTasks())
  const create = createdOnce({
    send: (task: Omit<ClawScheduleTask, 'TaskId'>) => saveTask('', task),
    list: () => tasks,
    key: 'TaskId',
    isOwn: (task, sent) => contentOf(task) === contentOf(sent),
    update: (task, changed) => saveTask(idOf(task), changed),
  })
  /** Resolves to whether the task was saved. */
  async function save() {
    const refusal = problem()
    if (refusal) {
      showToast(refusal)
      return false
    }
    const body = {
      Name: name.value,
      Instruction: instruction.value,
      ParentProject: currentProjectId(),
      PushChannels: pushChannels.value,
      Schedule: storedSchedule.value ?? buildClawSchedule(rule.value),
    }
    try {
      const listed = taskId.value || tasks.data || tasks.load()
      templateId ||= firstText(await fetchDefaultTemplate(), 'data.templateId')
      await listed
      const task = { ...body, ...(templateId && { TemplateId: templateId }) }
      const answer = await (taskId.value ? saveTask(taskId.value, task) : create(task))
      // A gateway's error body has no code and must not count as saved.
      const saved = checkAnswer({ ...answer!, code: answer?.code ?? -1 }, '定时任务保存失败')
      showToast({ title: taskId.value ? '已更新' : '已新建', icon: 'success' })
      events.emit('clawScheduleTasksChanged', { focusTaskId: taskId.value ? '' : idOf(saved) })
      return true
    } catch (failure) {
      reportError('save', failure)
      showToast(saveErrorText(failure))
      return false
    }
  }

  return reactive({ taskId, name, instruction, pushChannels, rule, storedSchedule, fill, changeRule, save })
}
