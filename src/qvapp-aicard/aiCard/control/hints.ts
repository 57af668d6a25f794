/** What the badge's hint popup says. */
export interface Hint {
  title: string
  text: string
  icon: string
  tone: 'accent' | 'good' | 'warn' | 'bad'
  /** Labels of the two actions; a button shows when the opener gave its action. */
  positive?: string
  negative?: string
}

/**
 * `as const` keeps 'warn' a literal type; widened to string, `tone` would fail the `satisfies`
 * check below.
 */
const restart = { icon: 'power', tone: 'warn', title: '工牌未连接', negative: '重新连接' } as const
/**
 * Shared by both recording failures, whose openers pass the retry as the positive action and the
 * guide as the negative one.
 */
const failed = { icon: 'alert', tone: 'bad', positive: '重试', negative: '查看连接指引' } as const

/**
 * `satisfies` checks each entry against `Hint` but keeps the exact keys, from which `HintType` is
 * derived. An annotation as `Record<string, Hint>` would reduce that type to string.
 */
export const hints = {
  'not-started': {
    icon: 'bluetooth',
    tone: 'warn',
    title: '手机蓝牙未开启',
    text: '开启蓝牙后，才能连接工牌并控制录音。',
    positive: '去开启',
  },
  connecting: {
    icon: 'bluetooth',
    tone: 'accent',
    title: '正在连接工牌',
    text: '请将工牌靠近手机，并保持开机。',
  },
  'connect-success': {
    icon: 'wifi',
    tone: 'good',
    title: '工牌已联网',
    text: '录音会自动同步，请保持工牌开机并停留在 Wi-Fi 覆盖范围内。',
  },
  'connect-failed': {
    icon: 'wifi-off',
    tone: 'bad',
    title: '连接失败',
    text: '请确认工牌已开机、有电，并且靠近手机或位于案场 Wi-Fi 覆盖范围内。',
    positive: '再试一次',
  },
  'not-synced': {
    icon: 'cloud-off',
    tone: 'warn',
    title: '录音暂未同步',
    text: '录音还保存在工牌里。工牌连上案场 Wi-Fi 后会自动同步。',
    negative: '检测连接',
  },
  'not-associated': {
    icon: 'unlink',
    tone: 'accent',
    title: '录音暂未关联来访单',
    text: '来访登记后会自动匹配，也可以打开录音，点客户头像手动关联。',
    positive: '查看录音',
  },
  'restart-device': { ...restart, text: '请重启工牌，确认它在案场 Wi-Fi 覆盖范围内或靠近手机，再重新连接。' },
  'restart-device-ble': { ...restart, text: '请重启工牌，把它放在手机旁边，再重新连接。' },
  'recording-failed': { ...failed, title: '开始录音失败', text: '工牌没有开始录音，请重试。' },
  'end-recording-failed': { ...failed, title: '结束录音失败', text: '本次接待还没有结束，请重试。' },
  'dudu-not-connected': {
    icon: 'wifi-off',
    tone: 'warn',
    title: '工牌未联网',
    text: '请确认工牌已开机，并位于案场 Wi-Fi 覆盖范围内。',
    positive: '反馈未连接',
  },
  'dudu-connected': {
    icon: 'wifi',
    tone: 'good',
    title: '工牌已联网',
    text: '录音结束后会自动同步，请保持工牌开机。',
  },
  'dudu-event-hint': {
    icon: 'id-badge',
    tone: 'warn',
    title: '请在工牌上操作',
    text: '指令没有送达工牌，请直接按工牌上的录音键。',
  },
} satisfies Record<string, Hint>

export type HintType = keyof typeof hints

export interface HintOptions {
  type: HintType
  /** false: the popup stays open after an action. */
  cbHasClosePup?: boolean
  /**
   * Both actions are optional: the Bluetooth hint from `blueAuthValid` brings just this one.
   */
  onPositive?(): unknown
  onNegative?(): unknown
}

export interface HintPopup {
  open(options: HintOptions): void
  /**
   * Changes the popup in place, as `retryConnect` does from 'connecting' to 'connect-failed'.
   */
  editType(type: HintType): void
  /**
   * Gives the changed hint its own action; after a failure `retryConnect` passes itself, so trying
   * again can repeat.
   */
  editOnPositive(action: () => unknown): void
  /** Empty while the popup is closed. */
  getType(): HintType | ''
  /**
   * `retryConnect` checks `getType` before this call, so that it doesn't close a hint opened
   * meanwhile for another reason.
   */
  close(): void
}
