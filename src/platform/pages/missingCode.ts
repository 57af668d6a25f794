import { repairFiles } from '../appFiles'
import { checkUpdate, downloadUpdate } from '../updates'

async function loadNewest() {
  const { showToast } = await import('../dialogs')
  try {
    await downloadUpdate()
  } catch (thrown) {
    showToast('更新失败，请检查网络后重试')
    throw thrown
  }
}

let mayReload = async (): Promise<boolean> => true
/** For the layer that knows what a reload would cut off or lose. */
export const askBeforeReload = (ask: typeof mayReload) => void (mayReload = ask)

let explaining: Promise<void> | undefined

/** Says why code of the app does not load: no network, or a new build has taken its place on the server. */
async function explain(): Promise<void> {
  const { ask, showToast } = await import('../dialogs')
  const update = await checkUpdate(true).catch(() => undefined)
  if (update?.code !== 1) {
    // The server answers, so the phone's copy is to blame.
    if (update) repairFiles()
    return showToast('页面加载失败，请检查网络后重试')
  }
  const question = { content: '应用已有新版本，需要重新载入', confirmText: '重新载入', onConfirm: loadNewest }
  if ((await ask(question)) && (await mayReload().catch(() => true))) location.reload()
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
