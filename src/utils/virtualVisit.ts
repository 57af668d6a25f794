/** Why a reception has no recording, or only a part of it. */
export const noAudioReasonLabels: Readonly<Record<string, { label: string }>> = {
  VISIT_NO_IN_TIME: { label: '来访单同步不及时' },
  RECEPTION_CONFLICT: { label: '客户到访时，销售正在接待其他客户' },
  NO_ELECTRICITY: { label: '接待时，工牌疑似处于没电状态' },
  NO_OPEN: { label: '接待时，销售未开启接待' },
  CHARGING: { label: '接待时，工牌疑似正在充电' },
}
