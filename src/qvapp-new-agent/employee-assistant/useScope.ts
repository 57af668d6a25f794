/*
 * Keeps the reactive scope of a conversation and changes it only on a fresh answer from the
 * service. Loading, switching and comparing each go through `check`, look up the wanted options in
 * the scopes that came back, and hand the result to `apply`, which writes context, key, label and
 * readiness in one go. Requests and contexts are built from `baseContext`, not from the last scope
 * applied, so nothing of an earlier choice carries over.
 */
import { reactive } from 'vue'
import { showToast } from '@/platform/dialogs'
import { failureText } from '@/qv-base/http/failure'
import type { LooseRecord } from '@/utils/looseFields'
import { requestScopeSelection } from '../api/agent'
import type { ChatHandle } from '../chat/chatHandle'
import {
  buildEmployeeAssistantContext,
  matchScopeOption,
  normalizeScope,
  parseScopeSelection,
  scopeDisplayName,
  scopeKey,
  scopeType,
  type ScopeOption,
  type ScopeSelection,
} from '../utils/scope'

export const scopeChangedText = '当前权限已变化，请重新选择范围。'
export const employeesChangedText = '当前权限已变化，请重新选择员工。'

/** The employees that the conversation is about. Every change is checked against the manager's current rights. */
export function useScope(baseContext: LooseRecord, chat: () => ChatHandle | null | undefined) {
  const scope = reactive({
    context: baseContext,
    options: [] as ScopeOption[],
    selectedScopeKey: '',
    label: '',
    loading: false,
    error: '',
    switching: false,
    showPicker: false,
    chatReady: baseContext.entry_mode !== 'manager_standalone',
    loadScopeSelection,
    confirmScope,
    switchTo,
    compare,
  })

  async function check(fallback: string): Promise<ScopeSelection> {
    const answer = await requestScopeSelection(baseContext)
    const parsed = parseScopeSelection(answer)
    // A missing or empty code counts as 0, so only a code other than 0 or a parse error rejects.
    // The parse error is preferred to the caller's fallback text.
    if (String(answer.code || 0) !== '0' || parsed.error) throw new Error(parsed.error || fallback)
    return parsed
  }

  // Does no checking itself, so callers must pass the selection that `check` has just returned.
  function apply(
    { scopes, selection }: ScopeSelection,
    option: ScopeOption,
    label = scopeDisplayName(option),
  ) {
    scope.options = scopes
    scope.context = buildEmployeeAssistantContext(baseContext, selection, option)
    scope.selectedScopeKey = scopeKey(option)
    scope.label = label
    scope.showPicker = false
    scope.chatReady = true
  }

  /** No reply may mix two scopes. */
  function endRun(reason: string) {
    // A reply in progress is stopped as a stop by the user would be; otherwise only the connection
    // is closed, silently. Without a chat handle neither call happens.
    if (chat()?.loading) chat()?.stopStream()
    else chat()?.abortStreamConnection({ silent: true, reason })
  }

  async function loadScopeSelection() {
    if (scope.loading) return
    Object.assign(scope, { loading: true, error: '' })
    try {
      const checked = await check('员工范围检查失败')
      const { status, selection, scopes } = checked
      const active = selection.active_scope
      // An active scope that is missing from the list is still applied, as it came.
      if (active) apply(checked, matchScopeOption(scopes, active) ?? active)
      else
        Object.assign(scope, {
          options: scopes,
          context: { ...baseContext, ...selection, available_scopes: scopes },
        })
      // Must follow `apply`, which sets `chatReady` to true. With "selection_required" the context
      // stays, but the chat is closed until a scope is chosen.
      if (!active || status === 'selection_required')
        Object.assign(scope, { selectedScopeKey: '', label: '', chatReady: false })
    } catch (error) {
      Object.assign(scope, { error: failureText(error, '员工范围检查失败'), chatReady: false })
    } finally {
      scope.loading = false
    }
  }

  /** Rejects when the option is no longer allowed. */
  async function switchTo(option: ScopeOption) {
    const checked = await check(scopeChangedText)
    const matched = matchScopeOption(checked.scopes, option)
    if (!matched) throw new Error(scopeChangedText)
    // Comes after the check and the match, so a refused switch leaves the running reply and the
    // old scope as they were.
    endRun('scope-switch')
    apply(checked, matched)
    showToast(`已切换到${scope.label}`)
  }

  async function confirmScope(option: ScopeOption) {
    if (scope.switching) return
    scope.switching = true
    // The rejection ends here as a toast, so `switching` is reset below and the picker stays as it
    // was.
    await switchTo(option).catch(error => showToast(failureText(error, scopeChangedText)))
    scope.switching = false
  }

  /** Rejects when one of the employees is no longer allowed. */
  async function compare(chosen: ScopeOption[]) {
    const checked = await check(employeesChangedText)
    // Looks the employees up again by key, so that their ids come from the fresh answer and not
    // from the options passed in.
    const found = chosen.map(option => checked.scopes.find(one => scopeKey(one) === scopeKey(option)))
    if (found.some(option => scopeType(option) !== 'employee')) throw new Error(employeesChangedText)
    // An id chosen twice counts once: "7" and "7" leave one employee, which fails the minimum of
    // two.
    const employee_ids = [...new Set(found.flatMap(option => normalizeScope(option).employee_ids ?? []))]
    if (employee_ids.length < 2) throw new Error('比较范围至少需要两名员工。')
    endRun('comparison-scope-switch')
    apply(checked, { type: 'comparison', employee_ids }, found.map(scopeDisplayName).join('、'))
    showToast('已确认员工比较范围')
  }

  return scope
}
export type ScopeState = ReturnType<typeof useScope>
