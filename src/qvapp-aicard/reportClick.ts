/*
 * Sends a `button_click` event that carries the button's title.
 */
import { safeCustomReport } from '@/qv-base/utils/logs'

export const reportClick = (title: string) =>
  safeCustomReport({ eventType: 'button_click' }, { button_title: title })
