import { computed, reactive, ref } from 'vue'
import {
  createAlertConfig,
  fetchAlertConfigs,
  fetchDefaultAlertPrompt,
  fetchReminderManagers,
  restoreAlertConfig,
  updateAlertConfig,
} from '@/api/template-alert-api'
import type { AlertConfig, AlertWays, ReminderUser } from '@/api/template-records'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { getIndustryIdentifier } from '@/qv-base/utils/industry'
import { sameId } from '@/utils/ids'
import { firstText } from '@/utils/looseFields'
import { getEditorDataSources, resetEditorDataSources, setEditorDataSources } from '../editorDataSources'
import { selectionSignature } from '../utils/deletedSources'
import { buildSubmitPrompt, readStoredPrompt } from '../utils/promptTags'
import { withOverlay } from '../utils/withOverlay'

export const editorId = 'urge-reminder-editor'
export const urgeTitle = '逼单提醒'

export const reminderWayOptions = [
  { title: 'APP消息推送', level: 'weak', label: '弱', value: 'appNotificationOn' },
  { title: '短信推送', level: 'medium', label: '中', value: 'smsNotificationOn' },
  { title: '电话提醒', level: 'strong', label: '强', value: 'phoneNotificationOn' },
] as const
const defaultWays: AlertWays = { appNotificationOn: 1, smsNotificationOn: 0, phoneNotificationOn: 1 }

const roleLabels: Record<string, string | undefined> = {
  tenantAdmin: '租户管理员',
  projectAdmin: '项目管理员',
  projectLevelAdmin: '分级管理员',
  salerAdmin: '销售经理',
}
const rolesOf = ({ roleCodes }: ReminderUser) => [roleCodes ?? []].flat()
export const roleText = (user: ReminderUser) =>
  rolesOf(user)
    .flatMap(code => roleLabels[code] ?? [])
    .join('/')
export const userName = (user: ReminderUser) => user.userName || user.name || '-'

type Condition = Pick<AlertConfig, 'llm' | 'dataSourceList'>

export function useReminderRule() {
  const params = reactive({ templateId: '', level2Type: '', navTitle: urgeTitle })
  const condition = ref('')
  const userIds = ref<string[]>([])
  const ways = reactive<AlertWays>({ appNotificationOn: 0, smsNotificationOn: 0, phoneNotificationOn: 0 })
  const ruleType = () => (params.navTitle === urgeTitle ? 10 : 40)
  let ruleId: string | undefined

  const managers = useLoad(fetchReminderManagers, { fallbackError: '获取提醒人失败' })
  const available = computed(() =>
    listOf(managers.data).filter(user => !rolesOf(user).includes('tenantAdmin')),
  )
  /** Who is chosen stays on offer, also when the list doesn't hold them any more. */
  const reminderUserOptions = computed(() => {
    const others = userIds.value.filter(id => !available.value.some(({ userId }) => sameId(userId, id)))
    const known = (id: string) => listOf(managers.data).find(({ userId }) => sameId(userId, id))
    return [
      ...available.value,
      ...(managers.data ? others : []).map((userId): ReminderUser => ({
        userName: '已不在可选名单中',
        ...known(userId),
        userId,
      })),
    ]
  })
  const reminderUsers = computed(() =>
    reminderUserOptions.value.filter(({ userId }) => userIds.value.some(id => sameId(id, userId))),
  )
  let loadingManagers: Promise<unknown> | undefined
  /** Returns whether there is anybody to choose. */
  async function loadReminderUsers() {
    if (!available.value.length)
      await (loadingManagers ??= managers.refresh().finally(() => (loadingManagers = undefined)))
    return reminderUserOptions.value.length > 0
  }

  const formText = () =>
    JSON.stringify([condition.value, userIds.value, ways, selectionSignature(getEditorDataSources(editorId))])
  let savedText = ''

  function applyCondition({ llm, dataSourceList }: Condition) {
    const { text, sources } = readStoredPrompt(llm, dataSourceList)
    setEditorDataSources(editorId, sources)
    condition.value = text
  }

  const defaultUserIds = () =>
    available.value.filter(user => rolesOf(user).includes('salerAdmin')).map(({ userId }) => userId)
  function setDefaultConfig() {
    userIds.value = defaultUserIds()
    Object.assign(ways, defaultWays)
  }

  async function fetchDefaultAlertLlm(): Promise<Condition> {
    try {
      const { data } = await fetchDefaultAlertPrompt({
        industryCode: getIndustryIdentifier() ?? 1,
        type: ruleType(),
      })
      if (typeof data === 'string') return { llm: data }
      return { llm: firstText(data, 'llm', 'context', 'content'), dataSourceList: data?.dataSourceList }
    } catch (thrown) {
      showToast(failureText(thrown, '查询默认用户提示词失败'))
      return {}
    }
  }

  function applyRule(stored: AlertConfig) {
    params.level2Type = stored.sceneCode || params.level2Type
    userIds.value = listOf(stored.userIds)
    for (const { value } of reminderWayOptions) ways[value] = String(stored[value]) === '1' ? 1 : 0
  }

  const fetchRule = async () => listOf((await fetchAlertConfigs(params.templateId)).data).at(0)

  const rule = useLoad(
    async () => {
      const users = loadReminderUsers()
      if (!params.templateId) return undefined
      const [stored] = await Promise.all([fetchRule(), users])
      if (stored) await loadReminderUsers()
      return { stored, condition: stored ?? (await fetchDefaultAlertLlm()) }
    },
    {
      fallbackError: '查询提醒配置失败',
      onLoaded({ stored, condition: loaded }) {
        ruleId = stored?.id
        if (stored) applyRule(stored)
        else setDefaultConfig()
        applyCondition(loaded)
        savedText = formText()
      },
    },
  )

  async function restoreDefaults() {
    // Without the managers, the defaults would wipe the rule's recipients.
    if (!(await loadReminderUsers()) && managers.error) return
    const id = ruleId
    if (!id) {
      setDefaultConfig()
      const standard = rule.data?.condition
      // When the default is unknown, the typed condition stays.
      if (standard?.llm) applyCondition(standard)
      return
    }
    await withOverlay('加载中', '恢复默认配置失败', async () => {
      await restoreAlertConfig({ id, userIds: defaultUserIds(), ...defaultWays })
      setDefaultConfig()
      await rule.load()
    })
  }

  /** Returns whether the rule was saved. */
  async function handleSave() {
    const problem =
      (!condition.value.trim() && '请输入条件') ||
      (!userIds.value.length && '请选择提醒人') ||
      (!Object.values(ways).includes(1) && '请选择提醒方式')
    if (problem) {
      showToast(problem)
      return false
    }
    const dataSourceList = getEditorDataSources(editorId)
    const llm = buildSubmitPrompt(condition.value, dataSourceList)
    const body = {
      templateId: params.templateId,
      userIds: userIds.value,
      type: ruleType(),
      ...ways,
      llm,
      dataSourceList,
    }
    return withOverlay('保存中', '保存失败', async () => {
      // A template has one rule. It may be there since a save that got no answer.
      ruleId ||= (await fetchRule())?.id
      await (ruleId ? updateAlertConfig({ ...body, id: ruleId }) : createAlertConfig(body))
      savedText = formText()
      showToast('保存成功')
    })
  }

  function open(given: typeof params) {
    resetEditorDataSources(editorId)
    Object.assign(params, given)
    return rule.load()
  }

  return reactive({
    params,
    rule,
    managers,
    condition,
    userIds,
    ways,
    reminderUserOptions,
    reminderUsers,
    isDirty: () => rule.status === 'ready' && formText() !== savedText,
    open,
    loadReminderUsers,
    restoreDefaults,
    handleSave,
  })
}
