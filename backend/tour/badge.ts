/*
 * Lists visits to the badge pages, from the card list and device details to pairing, file transfer
 * and the demo pages. A key is a page path, and its value is one visit or an array of visits, with
 * an optional account in `as`, an optional query, and in `shows` a piece of text the page is to
 * display. The constants above the table hold device numbers and accounts that several visits
 * share, so changing one moves those visits together. `satisfies Tour` checks the table at compile
 * time and leaves its inferred type as it is.
 */
import type { Tour } from '../tour'

/** The consultant's own badge, and a Bluetooth badge that a manager may look at. */
const own = 'HB24010017'
/**
 * Goes in whole as the query of the connection pages, so its keys have to stay the query names
 * those visits send. The device-profile visits spread it and add `name`, and one of them `status`.
 */
const bluetooth = { deviceNo: 'MG23081506', estateId: '1101' }
/**
 * Same number under the key `sn`, which the nfc, `bleCard` and `bleDemo` visits send instead of
 * `deviceNo`.
 */
const sn = { sn: bluetooth.deviceNo }
/**
 * The file list and transfer status are opened with this query and with plain `sn`, and both must
 * show the same text.
 */
const ofOwnLibrary = { sn: own, provider: 'hlv' }
/** Who wears a device of another maker or kind. */
const wearers = {
  bluetooth: '13800000013',
  server: '13800000042',
  mobile: '13800000016',
  panel: '13800000033',
} as const
/**
 * Opened only by the `server` wearer, whose detail visit expects the badge to be online.
 */
const serverBadge = 'DD23110205'

/**
 * An object literal cannot repeat a key, so a second case for a page goes into its array. With
 * equal queries the account tells the cases apart: LG24060031 shows its remaining hours to the
 * manager, but "not bound to the current account" when `as` is left out.
 */
export default {
  'qvapp-aicard/aiCard/cardList': [
    { shows: own },
    { as: 'manager', query: { hasAudio: true }, shows: '执行率 ' },
    { as: wearers.bluetooth, shows: '蓝牙已连接' },
    { as: wearers.server, shows: '录音同步状态' },
    { as: wearers.mobile, shows: 'LG24060031' },
    { as: wearers.panel, shows: '查看连接与录音同步' },
  ],
  'qvapp-lunex-card/pages/card-list/index': { shows: own },
  'qvapp-lunex-card/pages/start-reception/index': { query: { source: 'customer' }, shows: own },
  'qvapp-aicard/aiCard/virtual-visit-list': { shows: '正在等待接访单匹配' },
  'qvapp-aicard/aiCard/virtual-visit-list-hutong': { shows: '正在等待接访单匹配' },
  'qvapp-aicard/aiCard/devices': [
    { shows: own },
    { as: 'manager', shows: '暂无数据' },
    { as: wearers.bluetooth, shows: '初始化' },
    { as: wearers.server, shows: 'Wi-Fi工牌' },
    { as: wearers.mobile, shows: '4G工牌' },
    { as: wearers.panel, shows: '录音背板' },
  ],
  'qvapp-aicard/aiCard/device-detail': [
    { query: { deviceNo: own }, shows: 'V2.3.8' },
    { as: wearers.bluetooth, query: { deviceNo: bluetooth.deviceNo }, shows: '1.9.12' },
    { as: wearers.server, query: { deviceNo: serverBadge }, shows: '联网状态\n在线' },
  ],
  'qvapp-aicard/aiCard/device-detail-4g': [
    { as: 'manager', query: { deviceNo: 'LG24060031' }, shows: '约可用 6.3 小时' },
    { query: { deviceNo: 'LG24060031' }, shows: '该设备未绑定到当前账号' },
  ],
  'qvapp-aicard/aiCard/device-connect-status': [
    { as: 'manager', query: bluetooth, shows: 'Sales-Office-5G' },
    { query: { deviceNo: own, estateId: '1101' }, shows: '云栖雅苑-案场' },
  ],
  'qvapp-aicard/aiCard/device-profile': [
    { as: 'manager', query: { ...bluetooth, name: 'Sales-Office-5G', status: 0 }, shows: '未连接' },
    { as: 'manager', query: { ...bluetooth, name: 'Removed' }, shows: '该网络已不存在' },
  ],
  'qvapp-aicard/aiCard/ml-card-discovery': { as: 'manager', query: bluetooth, shows: '蓝牙工牌' },
  'qvapp-aicard/aiCard/ml-card-config': { as: 'manager', query: bluetooth, shows: '已连接工牌' },
  'qvapp-aicard/aiCard/qix-device-connect': { shows: '录音背板-3022' },
  'qvapp-aicard/aiCard/qix-device-detail': { query: { deviceNo: 'E8:31:CD:30:21:0A' }, shows: '未连接' },
  'qv-base/pages/nfc/nfcTransfer': [
    { query: { sn: 'LG24060032', source: 'nfc' }, shows: '随接待自动录音' },
    { query: { source: 'list' }, shows: '扫码绑定' },
    { query: { ...sn, source: 'nfc' }, shows: '该工牌已被方小满绑定' },
    { query: { sn: 'HB24010019', source: 'code' }, shows: '切换到该项目' },
    { query: { sn: 'LG23020008', source: 'code' }, shows: '服务已到期' },
  ],
  'pages/bleCard/fileList': [
    { query: sn, shows: '录音开始时间' },
    { query: ofOwnLibrary, shows: '录音开始时间' },
  ],
  'pages/bleCard/transferStatus': [
    { query: sn, shows: '空闲' },
    { query: ofOwnLibrary, shows: '空闲' },
  ],
  'pages/bleDemo/searchBleList': { query: { action: '09171' }, shows: '搜索附近的工牌' },
  'pages/bleDemo/batchBleCard': { shows: '已选择设备数量：0' },
  'pages/bleDemo/bleDemo': { query: sn, shows: '1.9.12' },
  'pages/bleDemo/cardDetails': { query: sn, shows: '1.9.12' },
  'pages/feedback/list': { shows: '暂无数据' },
} satisfies Tour
