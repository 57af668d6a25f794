import type { ToastOptions } from 'vant'
import 'vant/es/style/base.css'
import { isShown } from './dialogs/shownFailures'
import { reportError } from './log'
import { stack, topPage } from './pages/stack'
import { facility, PhoneError } from './phone'

export interface Toast {
  title: string
  icon?: 'none' | 'success' | 'error'
  duration?: number
  mask?: boolean
  position?: 'center' | 'top' | 'bottom'
  /** For a failed request: no toast when the page itself shows this text (`v-failure`). */
  unlessOnPage?: boolean
}

export interface Question {
  title?: string
  content?: string
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  /** A red confirm button, for actions that delete or discard something. */
  danger?: boolean
  confirmColor?: string
  /**
   * Runs with the confirm button busy. The dialog stays open when it throws or returns false. It closes as if cancelled
   * when the task got no answer, because nobody knows whether it was carried out.
   */
  onConfirm?(): unknown
  /** Closes the question, which then resolves to false. For one that comes without a tap and ends with its page. */
  signal?: AbortSignal
}

const drawing = (path: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="white" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${path}</svg>`)}`
const icons = {
  success: drawing('<circle cx="12" cy="12" r="9"/><path d="m8.5 12.2 2.5 2.4 4.7-4.9"/>'),
  error: drawing('<circle cx="12" cy="12" r="9"/><path d="M12 7.8v4.8M12 16v.1"/>'),
}

type Kit = typeof import('./dialogs/kit')
let kit: Promise<Kit> | undefined
/** The popup code loads lazily to keep start-up fast; calls are shown in order. */
export const loadDialogs = (): Promise<Kit> =>
  (kit ??= import('./dialogs/kit').catch(thrown => {
    kit = undefined
    throw thrown
  }))
const withKit = (work: (kit: Kit) => void) =>
  void loadDialogs().then(work, thrown => reportError('dialogs', thrown))
const open = (options: ToastOptions, mask?: boolean) => withKit(kit => kit.openToast(options, mask))
const close = () => withKit(kit => kit.closeToast())

let carryOut = async (task: () => unknown): Promise<boolean | 'unsure'> => (await task()) !== false
/** For the layer that knows about lost answers: how the task of a confirmed question is run. */
export const carryOutWith = (run: typeof carryOut) => void (carryOut = run)

/** ms: pages draw a failure right after its response, or when the requests sent with it have ended too. */
const drawingTime = 100
let toastCount = 0
/** Number of the last toast on show. A failure that waited for the page must not replace a later one. */
let shownToast = 0

const dialogs = facility('dialogs', {
  showToast(toast: Toast | string): void {
    const {
      title,
      icon = 'none',
      duration = 1500,
      mask,
      position = 'center',
      unlessOnPage,
    } = typeof toast === 'string' ? { title: toast } : toast
    const own = ++toastCount
    if (!title && icon === 'none') {
      shownToast = own
      return close()
    }
    const show = () => {
      shownToast = own
      open(
        {
          type: 'text',
          message: title,
          icon: icon === 'none' ? '' : icons[icon],
          duration,
          position: position === 'center' ? 'middle' : position,
          transition: 'phone-toast',
        },
        mask,
      )
    }
    if (!unlessOnPage) return show()
    setTimeout(() => isShown(title) || own < shownToast || show(), drawingTime)
  },
  /** Asks a yes-or-no question. Resolves to false on cancel and on a system back. */
  async ask(options: Question): Promise<boolean> {
    const { Dialog, openPopup } = await loadDialogs()
    const { onConfirm } = options
    const color = options.confirmColor ?? (options.danger && 'var(--bad)')
    let isConfirming = false
    let isUnsure = false
    const left = new AbortController()
    async function beforeClose(action: string) {
      if (isConfirming) return false
      if (action !== 'confirm') return true
      isConfirming = true
      const page = topPage()
      try {
        const outcome = await carryOut(onConfirm!)
        isUnsure = outcome === 'unsure'
        if (outcome) return true
      } catch (error) {
        reportError('confirmed action', error)
      } finally {
        isConfirming = false
      }
      // A session that has ended takes the page away, at once or a little later.
      if (page && !stack.includes(page)) left.abort()
      else page?.hooks.unload.push(() => left.abort())
      return false
    }
    const props = (finish: (isConfirmed: boolean) => void) => ({
      className: 'phone-question',
      style: color ? { '--confirm': color } : undefined,
      beforeClose: onConfirm && beforeClose,
      title: options.title,
      message: options.content,
      showCancelButton: options.showCancel ?? true,
      confirmButtonText: options.confirmText || '确定',
      cancelButtonText: options.cancelText || '取消',
      callback: (action: string) => finish(action === 'confirm' && !isUnsure),
    })
    return openPopup(Dialog, false, props, options.signal ?? left.signal)
  },
  async chooseAction(items: string[], title?: string): Promise<number> {
    const { ActionSheet, openPopup } = await loadDialogs()
    const chosen = await openPopup<number>(ActionSheet, -1, finish => ({
      class: 'phone-actions',
      title,
      closeable: false,
      actions: items.map(name => ({ name })),
      cancelText: '取消',
      onSelect: (_: unknown, index: number) => finish(index),
      onCancel: () => finish(-1),
      onClickOverlay: () => finish(-1),
    }))
    if (chosen < 0) throw new PhoneError('cancelled', 'chooseAction:fail cancel')
    return chosen
  },
})

export const { showToast, ask, chooseAction } = dialogs
