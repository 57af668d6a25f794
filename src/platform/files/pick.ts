import { PhoneError } from '../phone'

export interface PickOptions {
  multiple?: boolean
  /** As an input takes it: "image/*,.pdf" */
  accept?: string
  camera?: boolean
}

/** iOS before 16.4 and WebView before 113 say nothing when the picker is closed without a choice. */
const reportsCancel = () =>
  !/(?:OS 16_|Version\/16\.)[0-3](?!\d)|Chrome\/1(?:0\d|1[0-2])\./.test(navigator.userAgent)

/** The picker covers the page, so a touch proves that it has closed. Chosen files may still be on their way. */
function whenClosed(cancel: () => void) {
  const opened = Date.now()
  let timer: ReturnType<typeof setTimeout> | undefined
  function touched() {
    // The second tap of a double tap comes before the picker shows.
    if (Date.now() - opened > 1000) timer ??= setTimeout(cancel, 3000)
  }
  addEventListener('pointerdown', touched, true)
  return () => {
    clearTimeout(timer)
    removeEventListener('pointerdown', touched, true)
  }
}

/** The browser's own file choice. Code 9012001 is a choice that was closed. */
export function pickFromBrowser({ multiple, accept, camera }: PickOptions = {}) {
  return new Promise<File[]>((resolve, reject) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.multiple = !!multiple
    if (accept) input.accept = accept
    if (camera) input.capture = 'environment'
    input.hidden = true
    const cancel = () => {
      end()
      reject(new PhoneError('cancelled', 'cancel', 9012001))
    }
    const stopWaiting = reportsCancel() ? undefined : whenClosed(cancel)
    const end = () => {
      stopWaiting?.()
      input.remove()
    }
    input.onchange = () => {
      end()
      resolve([...(input.files ?? [])])
    }
    input.oncancel = cancel
    // Some browsers only answer for an input that lies in the document.
    document.body.append(input)
    input.click()
  })
}
