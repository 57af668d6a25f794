import { showLayerView } from '../layerView'
import { PhoneError } from '../phone'
import ScanView from './ScanView.vue'

let answer: ((text: string) => void) | undefined

/** Hands a text to the open scanner, as if its camera had read it. */
export const readText = (text: string) => answer?.(text)

export function openScanner(camera?: MediaStream): Promise<string> {
  return new Promise((resolve, reject) => {
    const onText = (answer = text => {
      resolve(text)
      close()
    })
    const close = showLayerView(ScanView, { camera, onText }, () => {
      if (answer === onText) answer = undefined
      camera?.getTracks().forEach(track => track.stop())
      reject(new PhoneError('cancelled', 'scan:fail cancel'))
    })
  })
}
