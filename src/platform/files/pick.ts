import { PhoneError } from '../phone'

export interface PickOptions {
  multiple?: boolean
  /** As an input takes it: "image/*,.pdf" */
  accept?: string
  camera?: boolean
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
    const end = () => input.remove()
    input.onchange = () => {
      end()
      resolve([...(input.files ?? [])])
    }
    input.oncancel = () => {
      end()
      reject(new PhoneError('cancelled', 'cancel', 9012001))
    }
    // Some browsers only answer for an input that lies in the document.
    document.body.append(input)
    input.click()
  })
}
