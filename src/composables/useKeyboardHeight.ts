import { computed } from 'vue'
import { keyboardHeight, pxToRpx } from '@/platform/screen'

/** How much of the page the on-screen keyboard covers, in px and in rpx. 0 while it is away. */
export function useKeyboardHeight() {
  return { keyboardHeight, keyboardHeightRpx: computed(() => pxToRpx(keyboardHeight.value)) }
}
