import type { ToastOptions } from 'vant'
import 'vant/es/style/base.css'
import { facility, PhoneError } from './phone'

export interface Toast {
  title: string
  icon?: 'none' | 'success' | 'error'
  duration?: number
  mask?: boolean
  position?: 'center' | 'top' | 'bottom'
}

const drawing = (path: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="white" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${path}</svg>`)}`
const icons = {
  success: drawing('<circle cx="12" cy="12" r="9"/><path d="m8.5 12.2 2.5 2.4 4.7-4.9"/>'),
  error: drawing('<circle cx="12" cy="12" r="9"/><path d="M12 7.8v4.8M12 16v.1"/>'),
}

let loading = false

type Kit = typeof import('./dialogs/kit')
let kit: Promise<Kit> | undefined
/** No start waits for the popups: they are fetched when it is over, and shown in the order of the calls. */
export const loadDialogs = (): Promise<Kit> =>
  (kit ??= import('./dialogs/kit').catch(thrown => {
    kit = undefined
    throw thrown
  }))
const withKit = (work: (kit: Kit) => void) =>
  void loadDialogs().then(work, thrown => console.warn('dialogs', thrown))
const open = (options: ToastOptions, mask?: boolean) => withKit(kit => kit.openToast(options, mask))
const close = () => withKit(kit => kit.closeToast())

const dialogs = facility('dialogs', {
  showToast(toast: Toast | string): void {
    const {
      title,
      icon = 'none',
      duration = 1500,
      mask,
      position = 'center',
    } = typeof toast === 'string' ? { title: toast } : toast
    loading = false
    if (!title && icon === 'none') return close()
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
  },
  showLoading({ title = '', mask }: { title?: string; mask?: boolean } = {}): void {
    loading = true
    open(
      {
        type: 'loading',
        message: title,
        icon: '',
        duration: 0,
        position: 'middle',
        transition: 'phone-loading',
      },
      mask,
    )
  },
  /** Safe at any time: it never takes a toast away. */
  hideLoading(): void {
    if (loading) close()
    loading = false
  },
  async ask(options: {
    title?: string
    content: string
    showCancel?: boolean
    confirmText?: string
    cancelText?: string
    confirmColor?: string
  }): Promise<boolean> {
    const { Dialog, openPopup } = await loadDialogs()
    return openPopup<boolean>(Dialog, false, finish => ({
      className: 'phone-question',
      style: options.confirmColor && { '--confirm': options.confirmColor },
      title: options.title,
      message: options.content,
      showCancelButton: options.showCancel ?? true,
      confirmButtonText: options.confirmText || '确定',
      cancelButtonText: options.cancelText || '取消',
      callback: (action: string) => finish(action === 'confirm'),
    }))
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

export const { showToast, showLoading, hideLoading, ask, chooseAction } = dialogs
