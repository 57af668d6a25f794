/** What to say when code of the app does not load: no network, or a new build has taken its place on the server. */
async function isOutdated(): Promise<boolean> {
  const { checkUpdate } = await import('../updates')
  return (await checkUpdate(true).catch(() => undefined))?.code === 1
}

let explaining: Promise<void> | undefined

async function explain(): Promise<void> {
  const { ask, showToast } = await import('../dialogs')
  if (!(await isOutdated())) return showToast('页面加载失败，请检查网络后重试')
  if (await ask({ content: '应用已有新版本，需要重新载入', confirmText: '重新载入' })) location.reload()
}

export function explainMissingCode(): void {
  explaining ??= explain()
    .catch(() => {})
    .finally(() => (explaining = undefined))
}

const explainAfterTap = () => void (navigator.userActivation?.isActive && explainMissingCode())

/** Popups load their code at the first tap. What loads by itself, without a tap, fails silently. */
export function watchMissingCode(): void {
  addEventListener('vite:preloadError', explainAfterTap)
}
