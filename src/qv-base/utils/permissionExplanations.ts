export interface PermissionExplanation {
  name: string
  /** Follows "用于" and "才能". */
  explain: string
  /** Other words for single pages, by their route. */
  pageExplain?: Record<string, string>
}

/** By the last part of the permission's name. */
export const permissionExplanations: Record<string, PermissionExplanation> = {
  RECORD_AUDIO: {
    name: '麦克风',
    explain: '录制接待和复盘语音、使用语音输入',
    pageExplain: {
      'qv-base/pages/voiceprint/record': '录制声纹，在录音中识别您的声音',
      'pages/messageChat/index': '发送语音消息',
    },
  },
  CAMERA: { name: '相机', explain: '拍摄照片和扫描二维码' },
  ACCESS_FINE_LOCATION: { name: '位置信息', explain: '搜索附近的智能工牌' },
  BLUETOOTH: { name: '蓝牙', explain: '连接智能工牌并同步录音' },
  BLUETOOTH_ADMIN: { name: '蓝牙', explain: '连接智能工牌并同步录音' },
  WRITE_EXTERNAL_STORAGE: { name: '存储', explain: '把图片和文件保存到手机' },
  POST_NOTIFICATIONS: { name: '通知', explain: '及时收到客户到访和消息提醒' },
}

export const permissionKeyOf = (names: readonly string[]) => names[0]?.split('.').at(-1) ?? ''

export function bannerTexts(key: string, page: string) {
  const row = permissionExplanations[key]
  if (!row) return { title: '', content: '' }
  return {
    title: `${row.name}权限使用说明`,
    content: `将获取${row.name}权限，用于${row.pageExplain?.[page] ?? row.explain}`,
  }
}
