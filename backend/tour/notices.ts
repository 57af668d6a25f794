/*
 * Pairs the notice style page with the text expected on it.
 */
import type { Tour } from '../tour'

export default {
  'qv-base/pages/actionNotice/index': { shows: '更改通知样式' },
} satisfies Tour
