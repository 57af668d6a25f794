/*
 * Checks the device rules on small literal inputs, with no backend and no mounted page. It covers
 * the authorisation of a back panel, the detail page chosen by model code, the wording of signal
 * and state, and the text for a failed panel connection.
 */
import { expect, it } from 'vitest'
import { modelOf } from '@/utils/deviceModel'
import { connectFailureText } from '../panel/usePanelConnect'
import { getDeviceStatusText, isAuthorizedPanel, signalOf } from './deviceRules'

/**
 * Groups 1 and 2 hold the same MAC in different letter case, but only the first under a back
 * panel's category. Group 3 has no list, which must throw instead of counting as "not authorised".
 */
const groups = [
  { estateId: '1', deviceInfoList: [{ deviceNo: 'aa:bb', deviceCategoryCode: 'DEVICE_BACKPLANE' }] },
  { estateId: '2', deviceInfoList: [{ deviceNo: 'AA:BB', deviceCategoryCode: 'DEVICE_GP_HLV' }] },
  { estateId: '3', deviceInfoList: null as never },
]

it('authorises a back panel in its own project only, in any letter case', () => {
  // The number 1 must find the group '1', and '9' has no group at all.
  expect([1, '2', '9'].map(id => isAuthorizedPanel(groups, id, 'AA:BB'))).toEqual([true, false, false])
  expect(() => isAuthorizedPanel(groups, '3', 'AA:BB')).toThrow('项目设备列表格式无效')
  expect(() => isAuthorizedPanel(undefined, '1', 'AA:BB')).toThrow('无法校验')
})

it('opens the 4G page for one model only', () => {
  const codes = ['DEVICE_GP_MINGLUE_4G', 'DEVICE_GP_MINGLUE_4G_PLUS']
  expect(codes.map(code => modelOf({ deviceCategoryCode: code }).detailRoute.endsWith('-4g'))).toEqual([
    true,
    false,
  ])
})

it('words signal and state', () => {
  // 24/25 and 29/30 straddle the two bounds, and 0 must read as weak, not as unknown.
  expect([null, 0, 24, 25, 29, 30].map(rssi => signalOf(rssi).text).join()).toBe('未知,弱,弱,中,中,强')
  const states = [{ chargingState: 1, audioState: 2 }, { audioState: 2 }, { audioState: 1 }, {}]
  expect(states.map(getDeviceStatusText).join()).toBe('充电中,录音中,空闲,未知')
})

it.each([
  [{ errorCode: 'BACKPLATE_ALREADY_CONNECTED', errorMessage: '已连接其他背板' }, '已连接其他背板'],
  [{ code: 'DEVICE_NOT_FOUND' }, '未找到背板设备'],
  [new Error('Device Not Found'), '未找到背板设备'],
  [new Error('GATT 133'), '连接失败'],
])('words the failed connection %j', (error, text) =>
  expect(connectFailureText(error, '连接失败')).toContain(text),
)
