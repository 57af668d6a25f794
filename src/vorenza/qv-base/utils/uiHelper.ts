/*
 * Shows a toast with options checked against a schema, and gives callers a promise to wait for its
 * end.
 */
import * as dialogs from '@/platform/dialogs'
import { checkOptionsBySchema, type OptionSchema } from '../http/options'

type ToastOptions = { title?: string; position?: 'center' | 'top' | 'bottom' }

const toastSchema: OptionSchema<ToastOptions> = {
  title: ['保存成功'],
  position: ['center', ['center', 'top', 'bottom']],
}
/**
 * In milliseconds, for both toast and promise.
 */
const toastDuration = 2000

/** Resolves when the toast has gone. */
export function showToast(options: ToastOptions = {}): Promise<void> {
  dialogs.showToast({ ...checkOptionsBySchema(toastSchema, options), duration: toastDuration })
  return new Promise(resolve => setTimeout(resolve, toastDuration))
}
