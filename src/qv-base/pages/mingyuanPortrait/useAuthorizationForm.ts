/** The account that the robot logs in with: loading, checks, saving and deleting. */
import { computed, onScopeDispose, reactive, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { useSave } from '@/composables/useSave'
import { ask } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { onPageHide, onPageShow } from '@/platform/pages'
import { failureText, isRefusal, isUnanswered } from '@/qv-base/http/failure'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { sameId } from '@/utils/ids'
import {
  createAuthorization,
  deleteAuthorization,
  getAuthorization,
  getEligibleProjects,
  listAuthorizations,
  portraitSessionKey,
  updateAuthorization,
  type AuthorizationInput,
  type EligibleProjects,
  type MingyuanAuthorization,
} from './portrait'

const emptyForm = () => ({
  account: '',
  password: '',
  confirmPassword: '',
  estateId: '',
  externalProjectName: '',
  agreementAccepted: false,
})
export type AuthorizationForm = ReturnType<typeof emptyForm>

const differing = '两次输入的密码不一致'

/** The first rule that is broken. An edited account keeps its password when both fields stay empty. */
export function formProblem(form: AuthorizationForm, isEditing: boolean): string {
  const { account, externalProjectName, estateId, password, confirmPassword, agreementAccepted } = form
  if (!account.trim()) return '请输入明源账号'
  if (!externalProjectName.trim()) return '请选择或输入对方项目名称'
  if (!estateId) return '请选择绑定项目'
  if (!isEditing && !password) return '请输入明源密码'
  if (!password !== !confirmPassword) return '修改密码需要两次输入一致'
  if (password !== confirmPassword) return differing
  return agreementAccepted ? '' : '请阅读并同意授权协议'
}

/** Projects of the same name are told apart by their ids. */
export const projectOptions = (items: EligibleProjects['items']) =>
  items.map(({ estateId, estateName }) => {
    const isShared = items.filter(item => item.estateName === estateName).length > 1
    return {
      value: estateId,
      label: isShared && estateName ? `${estateName}（${estateId}）` : (estateName ?? ''),
    }
  })

export function useAuthorizationForm(authorizationId: string) {
  const isEditing = Boolean(authorizationId)
  const sessionKey = portraitSessionKey()
  const form = reactive(emptyForm())
  const state = reactive({
    loading: true,
    loadError: '',
    /** The account is gone: another try can't help. */
    isRefused: false,
    /** Another user, tenant or project: final for this form. */
    identityChanged: false,
    /** The server's record has moved on. */
    outdated: false,
    submitting: false,
    done: false,
  })
  const projects = ref<EligibleProjects['items']>([])
  const emptyReason = ref('')
  const record = ref<Partial<MingyuanAuthorization>>({})
  const shown = reactive({ password: false, confirmPassword: false })
  const isTouched = ref(false)
  const { begin } = useLatest()
  let isDestroyed = false

  const forgetPasswords = () => Object.assign(form, { password: '', confirmPassword: '' })
  const hidePasswords = () => Object.assign(shown, { password: false, confirmPassword: false })

  /** Asked before every step and after every answer. */
  function isLive(): boolean {
    if (isDestroyed || state.identityChanged) return false
    if (sessionKey && sessionKey === portraitSessionKey()) return true
    state.identityChanged = true
    projects.value = []
    Object.assign(form, emptyForm())
    return false
  }

  async function load() {
    if (state.submitting || !isLive()) return
    const isLatest = begin()
    Object.assign(state, { loading: true, loadError: '' })
    try {
      const [eligible, stored] = await Promise.all([
        getEligibleProjects(authorizationId),
        isEditing ? getAuthorization(authorizationId) : undefined,
      ])
      if (!isLatest() || !isLive()) return
      projects.value = eligible.data?.items ?? []
      emptyReason.value = eligible.data?.emptyReason ?? ''
      if (stored) {
        if (!stored.data) throw new Error('授权信息加载失败')
        const { account, estateId, externalProjectName } = stored.data
        record.value = stored.data
        Object.assign(form, {
          account: account ?? '',
          estateId: estateId ?? '',
          externalProjectName: externalProjectName ?? '',
        })
      }
      forgetPasswords()
      hidePasswords()
      form.agreementAccepted = isTouched.value = state.outdated = false
    } catch (thrown) {
      reportError('CRM account', thrown)
      if (isLatest() && isLive())
        Object.assign(state, {
          loadError: failureText(thrown, '授权信息加载失败'),
          isRefused: isRefusal(thrown),
        })
    } finally {
      if (isLatest()) state.loading = false
    }
  }

  /** After a failure the record may have changed: as wanted, which returns true, or by another device. */
  async function compare(isWanted: (stored: MingyuanAuthorization) => boolean) {
    if (!isEditing || !isLive()) return false
    const stored = await getAuthorization(authorizationId, { silent: true }).catch(() => undefined)
    if (!stored?.data || !isLive()) return false
    const { version, status } = stored.data
    if (version === record.value.version && status === 'ACTIVE') return false
    state.outdated = !isWanted(stored.data)
    return !state.outdated
  }

  type Wanted = Partial<MingyuanAuthorization>
  const { save: send } = useSave(async (work: () => Promise<unknown>, wanted: Wanted) => {
    state.submitting = true
    const isWanted = (stored: Wanted) =>
      Object.entries(wanted).every(([key, value]) => sameId(value, stored[key as keyof Wanted]))
    try {
      await work().catch(async thrown => {
        if (!(await compare(stored => isUnanswered(thrown) && isWanted(stored)))) throw thrown
      })
      events.emit('portraitAuthorizationsChanged')
      if (!isLive()) return
      state.done = true
      forgetPasswords()
      return true
    } catch (thrown) {
      reportError('CRM account', thrown)
    } finally {
      state.submitting = false
    }
  })

  const isOpen = computed(() => {
    const isActive = !isEditing || record.value.status === 'ACTIVE'
    return isActive && !Object.values(state).some(Boolean)
  })
  const problem = computed(() => {
    const isOffered = projects.value.some(({ estateId }) => sameId(estateId, form.estateId))
    return formProblem(form, isEditing) || (isOffered ? '' : '绑定项目已不可选')
  })
  const canSave = computed(() => isOpen.value && !problem.value)

  /** The user's accounts before a new one is created. */
  const accounts = useLoad(() => listAuthorizations({ silent: true }))
  if (!isEditing) void accounts.load()
  const create = createdOnce({
    send: createAuthorization,
    list: () => accounts,
    isOwn: ({ account, estateId, status }, sent) =>
      status === 'ACTIVE' && account === sent.account && sameId(estateId, sent.estateId),
    update: ({ id, version }, input) => updateAuthorization(id, { ...input, version }),
  })

  async function save() {
    if (!isLive() || !canSave.value) return
    const { agreementAccepted: _, ...typed } = form
    const input: AuthorizationInput = {
      ...typed,
      account: typed.account.trim(),
      externalProjectName: typed.externalProjectName.trim(),
    }
    const { account, estateId, externalProjectName } = input
    await send(
      () =>
        isEditing
          ? updateAuthorization(authorizationId, { ...input, version: record.value.version! })
          : create(input),
      { account, estateId, externalProjectName, status: 'ACTIVE' },
    )
  }

  async function remove() {
    if (!isLive() || !isOpen.value) return
    const isSure = await ask({
      title: '删除授权',
      content: '删除后将停止该项目画像回填，且无法撤销。',
      confirmText: '确认删除',
      confirmColor: '#f2493c',
    })
    if (isSure && isLive() && isOpen.value)
      await send(() => deleteAuthorization(authorizationId, record.value.version), { status: 'REVOKED' })
  }

  onPageShow(isLive)
  onPageHide(hidePasswords)
  onScopeDispose(() => {
    isDestroyed = true
    forgetPasswords()
  })
  void load()

  return {
    isEditing,
    form,
    state,
    projects,
    emptyReason,
    record,
    shown,
    isTouched,
    isOpen,
    problem,
    canSave,
    confirmProblem: computed(() =>
      isTouched.value && form.password !== form.confirmPassword ? differing : '',
    ),
    isLive,
    load,
    save,
    remove,
  }
}
