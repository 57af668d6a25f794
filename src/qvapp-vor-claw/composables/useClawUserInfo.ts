/*
 * Provides the user's name, picture, organisation and credit figures as text for display.
 * loadUserInfo reads the stored records at once and starts loadCredits without waiting for it,
 * unless the option is false. When the credits can't be loaded, the figures shown before stay.
 */
import { computed, reactive, ref } from 'vue'
import { reportError } from '@/platform/log'
import { getEstateInfoSync, getUserInfoSync } from '@/qv-base/utils/store'
import { firstText } from '@/utils/looseFields'
import { fetchCreditMe, type ClawCredits } from './clawApi'
import { checkAnswer, currentProjectId } from './clawRequest'

/**
 * The test for null comes first because Number(null) is 0 and would pass as a real figure. With a
 * floor of 0, -3 becomes 0; 1234.567 becomes 1,234.57.
 */
const formatCredit = (value: unknown, least = -Infinity) =>
  value == null || !Number.isFinite(Number(value))
    ? '--'
    : Math.max(least, Number(value)).toLocaleString('en-US', { maximumFractionDigits: 2 })

export function useClawUserInfo() {
  const userName = ref('')
  const orgName = ref('')
  const avatarUrl = ref('')
  // Spreading splits the name by code points, so a rare character made of two code units isn't cut
  // in half.
  const avatarText = computed(() => [...userName.value].slice(-2).join(''))
  const quotaRemaining = ref('--')
  const quotaLimit = ref('--')

  async function loadCredits(projectId = currentProjectId()) {
    if (!projectId) return
    try {
      const answer = await fetchCreditMe(projectId)
      const credits = checkAnswer(answer, '') ?? (answer as ClawCredits)
      if (credits.remaining === undefined && credits.monthlyLimit === undefined) return
      quotaRemaining.value = formatCredit(credits.remaining, 0)
      quotaLimit.value = formatCredit(credits.monthlyLimit)
    } catch (error) {
      reportError('fetchCreditMe', error)
    }
  }

  function loadUserInfo(options: { loadCredits?: boolean } = {}) {
    const user = getUserInfoSync()
    userName.value = firstText(user, 'name', 'nickName')
    // The stored user record holds the picture either as a file record or as its address.
    avatarUrl.value = firstText(user, 'avatar.url', 'avatar')
    orgName.value = firstText(getEstateInfoSync(), 'showName', 'name')
    if (options.loadCredits !== false) void loadCredits()
  }

  return reactive({
    userName,
    orgName,
    avatarUrl,
    avatarText,
    quotaRemaining,
    quotaLimit,
    loadUserInfo,
    loadCredits,
  })
}
