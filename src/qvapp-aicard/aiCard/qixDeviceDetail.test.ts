import { nextTick } from 'vue'
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { qixDeviceStore } from '@/stores/qixDevice'
import { qixRecordingSync } from '@/stores/qixRecordingSync'
import DeviceDetail from './qix-device-detail.page.vue'

it('leaves fast transfer for Bluetooth although the panel has no Bluetooth link meanwhile', async () => {
  const { root } = mount(DeviceDetail, {}, '/qvapp-aicard/aiCard/qix-device-detail?deviceNo=AA')
  const buttons = () =>
    [...root.querySelectorAll('button')].filter(one => !one.disabled).map(one => one.textContent.trim())
  qixDeviceStore().setSelectedDevice({ deviceId: 'AA', mac: 'AA', name: '录音背板' })
  qixRecordingSync().setTransferState('WIFI', 'WIFI_ACTIVE')
  await nextTick()
  expect(buttons()).toContain('改用蓝牙')
  expect(buttons()).not.toContain('重新连接')
  qixRecordingSync().setTransferState('BLE', 'SWITCHING_TO_BLE')
  await nextTick()
  expect(buttons()).not.toContain('重新连接')
  qixRecordingSync().setTransferState('BLE', 'WAITING_RECONNECT')
  await nextTick()
  expect(buttons()).toContain('重新连接')

  // The phone's WLAN is off, so Bluetooth goes on.
  qixDeviceStore().setConnectionStatus('prepared')
  qixRecordingSync().setTransferState('WIFI', 'WIFI_UNAVAILABLE')
  await nextTick()
  expect(buttons()).toContain('Wi-Fi 快传')
})
