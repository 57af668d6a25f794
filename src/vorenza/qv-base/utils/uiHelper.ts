import * as dialogs from '@/platform/dialogs'
import { checkOptionsBySchema, type OptionSchema } from '../http/options'
import { subAppSlots } from './storage'

type ToastOptions = { title?: string; position?: 'center' | 'top' | 'bottom' }
type LoadingOptions = { title?: string; mask?: boolean }

const toastSchema: OptionSchema<ToastOptions> = {
  title: ['保存成功'],
  position: ['center', ['center', 'top', 'bottom']],
}
const loadingSchema: OptionSchema<LoadingOptions> = { title: ['加载中'], mask: [false] }
const toastDuration = 2000

/** Resolves when the toast has gone. */
export function showToast(options: ToastOptions = {}): Promise<void> {
  dialogs.showToast({ ...checkOptionsBySchema(toastSchema, options), duration: toastDuration })
  return new Promise(resolve => setTimeout(resolve, toastDuration))
}

/** Returns false while an earlier loading view is still open. */
export function showLoading(options: LoadingOptions = {}): boolean {
  if (subAppSlots.loadingView) return false
  subAppSlots.loadingView = true
  dialogs.showLoading(checkOptionsBySchema(loadingSchema, options))
  return true
}

export function hideLoading(): void {
  subAppSlots.loadingView = false
  dialogs.hideLoading()
}
