/** One opening of the console's prompt. Texts that are left out stay as the last opening set them. */
export interface PromptOptions {
  title?: string
  content?: string
  /** A line below the content, for this opening only. */
  note?: string
  leftText?: string
  rightText?: string
  showLeftBtn?: boolean
  showRightBtn?: boolean
  /** Asks for the communication types that a visitor order needs. */
  needCommunication?: boolean
  onCancel?(): unknown
  onConfirm?(codes: string[]): unknown
  onClose?(): unknown
  onChange?(state: { show: boolean }): unknown
}

export const communicationType: Record<string, string | undefined> = {
  reception: '接待',
  negotiation: '谈单',
  measure: '量房',
  invite: '客户邀约',
  maintain: '客户维护',
  review: '复盘',
}
