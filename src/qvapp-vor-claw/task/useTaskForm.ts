import { reactive, ref, shallowRef } from 'vue'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { createdOnce } from '@/qv-base/http/sentOnce'
import { firstText } from '@/utils/looseFields'
import { checkAnswer, currentProjectId } from '../composables/clawRequest'
import { fetchDefaultTemplate, fetchTaskPage, saveTask } from '../schedule/api'
import {
  formatScheduleRule,
  pushChannelOf,
  taskViewOf,
  type ClawSchedule,
  type ClawScheduleTask,
} from '../schedule/composables/clawSchedule'
import { saveErrorText } from '../schedule/taskErrors'
import { applyClawSchedule, blankRule, buildClawSchedule, ruleProblem, type RuleForm } from './ruleForm'

/** Two tasks may differ only in when they run. */
const contentOf = (task: Omit<ClawScheduleTask, 'TaskId'>) =>
  JSON.stringify([task.Name, task.Instruction, formatScheduleRule(task), pushChannelOf(task)])

export function useTaskForm() {
  const taskId = ref('')
  const name = ref('')
  const instruction = ref('')
  const pushChannel = ref('')
  const rule = ref(blankRule())
  /** Saved unchanged until the user picks a rule, because the form can't express every stored one. */
  const storedSchedule = shallowRef<ClawSchedule | null>()
  let templateId = ''

  function fill(task: ClawScheduleTask) {
    name.value = task.Name ?? ''
    instruction.value = task.Instruction ?? ''
    templateId = task.TemplateId ?? ''
    pushChannel.value = pushChannelOf(task)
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

  // The second try may differ: the default template may have failed to load before the first.
  const saveOnce = createdOnce(saveTask, async (_, id, sent) => {
    if (id) return false
    const { Items } = checkAnswer(await fetchTaskPage(1), '') ?? {}
    // A new task runs, so a paused one like it is older.
    const task = listOf(Items).find(
      one => taskViewOf(one).status !== 'paused' && contentOf(one) === contentOf(sent),
    )
    return task && { code: 0, msg: '', data: { TaskId: firstText(task, 'TaskId') } }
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
      PushChannels: pushChannel.value ? [pushChannel.value] : [],
      Schedule: storedSchedule.value ?? buildClawSchedule(rule.value),
    }
    try {
      templateId ||= firstText(await fetchDefaultTemplate(), 'data.templateId')
      const answer = await saveOnce(taskId.value, { ...body, ...(templateId && { TemplateId: templateId }) })
      // A gateway's error body has no code and must not count as saved.
      const saved = checkAnswer({ ...answer, code: answer.code ?? -1 }, '定时任务保存失败')
      showToast({ title: taskId.value ? '已更新' : '已新建', icon: 'success' })
      events.emit('clawScheduleTasksChanged', { focusTaskId: taskId.value ? '' : firstText(saved, 'TaskId') })
      return true
    } catch (failure) {
      reportError('save', failure)
      showToast(saveErrorText(failure))
      return false
    }
  }

  return reactive({ taskId, name, instruction, pushChannel, rule, storedSchedule, fill, changeRule, save })
}
