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

let reloadUnasked = (): unknown => undefined
/** `reload` is called when the code of the dialogs is missing, too, and must not lose anything. */
export const reloadWithoutDialogs = (reload: typeof reloadUnasked) => void (reloadUnasked = reload)

let explaining: Promise<void> | undefined
/** The user has declined the reload. Only a page that does not open asks again: icons load at nearly every tap. */
let isDeclined = false

/**
 * Says why code of the app does not load: no network, a new build has taken its place on the server, or a file was lost
 * on the way. Browsers don't request such a file again until the page is reloaded.
 */
async function explain(): Promise<void> {
  const { ask, loadDialogs, showToast } = await import('../dialogs')
  if (!(await loadDialogs().catch(() => undefined))) return void (await reloadUnasked())
  const update = await checkUpdate(true).catch(() => undefined)
  if (!update) return showToast('页面加载失败，请检查网络后重试')
  const isNew = update.code === 1
  const content = isNew ? '应用已有新版本，需要重新载入' : '页面加载失败，需要重新载入'
  // The server answers, so the phone's copy may be to blame.
  if (!isNew) repairFiles()
  if (!isNew && isDeclined) return showToast(content)
  const question = { content, confirmText: '重新载入', onConfirm: isNew ? loadNewest : undefined }
  isDeclined = !((await ask(question)) && (await mayReload().catch(() => true)))
  if (!isDeclined) location.reload()
}

export function explainMissingCode({ isPage = false } = {}): void {
  if (isPage) isDeclined = false
  explaining ??= explain()
    .catch(() => {})
    .finally(() => (explaining = undefined))
}

/** The question would take the keyboard away from whoever is typing, and a reload would undo a login under way. */
const isInterrupting = () =>
  !!document.querySelector(':is(input, textarea, [contenteditable]):focus, form button[aria-busy=true]')
const explainAfterTap = () =>
  void (navigator.userActivation?.isActive && !isInterrupting() && explainMissingCode())

/** Popups load their code at the first tap. What loads by itself, without a tap, fails silently. */
export function watchMissingCode(): void {
  addEventListener('vite:preloadError', explainAfterTap)
}
