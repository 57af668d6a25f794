export interface Step {
  title: string
  activeTitle?: string
  activatedTitle?: string
  failTitle?: string
  desc?: string
  descOnlyFail?: boolean
  checkFail?: boolean
}

export interface ConnectSteps {
  /** Past the last index every step is done. */
  current: number
  steps: Step[]
}

export const sendSteps = (): ConnectSteps => ({
  current: 0,
  steps: [
    {
      title: '手机已连接到设备',
      activeTitle: '正在连接工牌',
      failTitle: '蓝牙已断开，请确保工牌、手机蓝牙开启',
    },
    {
      title: '发送WIFI帐号密码至工牌设备',
      activeTitle: '正在发送WIFI帐号密码至工牌设备',
      activatedTitle: '已发送WIFI帐号密码至工牌设备',
      failTitle: '发送WIFI帐号密码至工牌设备失败',
    },
    { title: '设备重启', activeTitle: '设备重启中', activatedTitle: '设备已重启', failTitle: '设备重启失败' },
    {
      title: '设备初始化',
      activeTitle: '正在验证设备初始化状态, 请勿关闭工牌',
      failTitle: 'WIFI密码验证错误',
      desc: '请点击下方按钮重新选择WIFI',
      descOnlyFail: true,
    },
  ],
})

export const bluetoothSteps = (): ConnectSteps => ({
  current: 0,
  steps: [
    { title: '打开手机蓝牙', failTitle: '手机蓝牙关闭', activatedTitle: '已打开手机蓝牙' },
    { title: '请授权允许使用蓝牙', activatedTitle: '已授权手机蓝牙' },
    {
      title: '连接到工牌',
      desc: '请确保工牌为开启状态',
      activeTitle: '正在连接工牌',
      failTitle: '未连接成功',
      activatedTitle: '已连接工牌',
    },
  ],
})
