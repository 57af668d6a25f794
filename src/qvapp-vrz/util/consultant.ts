/** Duty states by `saleSchedualStatus`, as props of `QvTag`. */
export const saleReceptionMap: Record<
  string,
  { text: string; textColor: string; bgColor: string } | undefined
> = {
  0: { text: '空闲', textColor: '#0D59D2', bgColor: '#EAEFFE' },
  1: { text: '接待中', textColor: '#3AA58A', bgColor: '#DAF5EE' },
  2: { text: '未排班', textColor: '#CC8C33', bgColor: '#FFEFD9' },
  3: { text: '锁定', textColor: '#C23A30', bgColor: '#FCDBD8' },
  4: { text: '未签到', textColor: '#69718A', bgColor: '#EFF0F5' },
}

export const saleTypeNames: Record<string, string | undefined> = {
  0: '归属顾问',
  1: '指定顾问',
  2: '轮班顾问',
}

export const signText = ({ signStatus, signTime }: { signStatus?: boolean; signTime?: string }) =>
  signStatus ? `已签到 ${signTime?.split(' ')[1] ?? ''}`.trim() : '未签到'
