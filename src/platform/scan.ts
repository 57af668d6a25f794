/*
 * Opens the camera, hands its stream to a scanner that is loaded on demand, and vibrates once a
 * text has been read. The camera comes first, so a refused permission or a missing camera rejects
 * before any scanner is shown.
 */
import { askPermissions } from './permissions'
import { facility, PhoneError } from './phone'
import { vibrate } from './system'

async function openCamera() {
  if (!navigator.mediaDevices?.getUserMedia) throw new PhoneError('notAvailable', '当前浏览器无法使用摄像头')
  const { granted } = await askPermissions(['android.permission.CAMERA'])
  if (!granted.length) throw new PhoneError('denied', '相机权限未开启')
  try {
    // Both are wishes, not conditions: a computer with only a front camera still delivers a
    // stream.
    return await navigator.mediaDevices.getUserMedia({
      video: { facingMode: 'environment', width: { ideal: 1920 } },
    })
  } catch (thrown) {
    throw (thrown as Error).name === 'NotFoundError'
      ? new PhoneError('notAvailable', '没有可用的摄像头')
      : thrown
  }
}

const scan = facility('scan', {
  /** QR codes only. Rejects with `cancelled` when closed; callers stay silent. */
  async scanCode(): Promise<string> {
    const camera = await openCamera()
    const { openScanner } = await import('./scan/openScanner')
    const text = await openScanner(camera)
    vibrate()
    return text
  },
})
export const { scanCode } = scan
