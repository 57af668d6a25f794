import { watch } from 'vue'
import { whenQuiet } from '../app'
import { recordedFile, type SimulatedDevice } from '../simulator/devices'

/** A recording that ends leaves its file on the device. */
export function keepRecordings(devices: () => SimulatedDevice[]) {
  const running = new Set<string>()
  const look = () => {
    for (const device of devices()) {
      const wasRecording = running.has(device.mac)
      if (device.recording) running.add(device.mac)
      else if (wasRecording) {
        running.delete(device.mac)
        device.files = [...device.files, recordedFile(device, Date.now())]
      }
    }
  }
  const follow = () =>
    watch(() => devices().map(({ recording }) => recording), look, { immediate: true, flush: 'sync' })
  void whenQuiet().then(follow)
}
