/*
 * Asks the server for the project's remaining credits and answers whether work may go on. A
 * missing project, a failed request or an unreadable balance blocks the work with a message of its
 * own. Each guard runs one check at a time.
 */
import { ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { fetchCreditMe } from './clawApi'
import { checkAnswer, currentProjectId } from './clawRequest'

const checkFailed = '积分校验失败，请稍后再试'

/** Empty when work may go on. */
async function creditProblem(projectId: string) {
  if (!projectId) return '项目信息加载中，请稍后再试'
  const credits = checkAnswer(await fetchCreditMe(projectId), checkFailed)
  if (!credits) return checkFailed
  // A numeric string passes, but a missing field becomes NaN and is reported as an abnormal state
  // rather than as too few credits.
  const remaining = Number(credits.remaining)
  if (!Number.isFinite(remaining)) return '积分状态异常，请稍后再试'
  return remaining > 0 ? '' : '积分不足，请充值后继续使用'
}

export function useClawCreditGuard({
  showMessage = showToast,
  getProjectId = currentProjectId,
}: { showMessage?(text: string): void; getProjectId?(): unknown } = {}) {
  const checkingCredit = ref(false)

  async function ensureCreditAvailable() {
    // A call during a running check gets false without a message, so a double tap can't start the
    // work twice.
    if (checkingCredit.value) return false
    checkingCredit.value = true
    const problem = await creditProblem(String(getProjectId() ?? '').trim()).catch(() => checkFailed)
    checkingCredit.value = false
    if (problem) showMessage(problem)
    return !problem
  }

  return { checkingCredit, ensureCreditAvailable }
}
