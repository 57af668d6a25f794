/*
 * Supplies the fixed wording of the cards: the note on the latest synchronised record, and the
 * indicators of the usage card for sales staff and for managers.
 */
import type { UsageFigures } from '../../api/answers'

/**
 * Looked up by the type as text; an unknown or missing type finds nothing, and `syncNote` then
 * leaves out that line.
 */
const syncSources: Record<string, string> = {
  0: '来自销售顾问创建',
  1: '来自API同步',
  2: '来自表格导入（包含RPA）',
}

/** The source and the time of the latest record. */
export const syncNote = ({ lastSyncType, lastSyncTime }: { lastSyncType?: number; lastSyncTime?: string }) =>
  [syncSources[String(lastSyncType)], lastSyncTime && `最近一条数据同步于 ${lastSyncTime}`]
    .filter(Boolean)
    .join('\n')

export const usageTip = '使用数据卡片仅受时间筛选范围的影响'

interface Indicator {
  key: string
  label: string
  field: keyof UsageFigures
  unit: string
  /** The indicator's place in the mark colours. */
  mark: number
}
/**
 * Both lists below share these objects, so a change here shows in both.
 */
const everybody: Indicator[] = [
  { key: 'daily_time_avg', label: '日均时长', field: 'usage', unit: '分钟', mark: 0 },
  { key: 'review_audio', label: '复盘录音', field: 'review', unit: '小时', mark: 1 },
]
export const saleIndicators: Indicator[] = [
  ...everybody,
  { key: 'learning_times', label: '学习次数', field: 'learn', unit: '次', mark: 2 },
]
/**
 * Three entries have mark 0, so only `key` tells them apart.
 */
export const manageIndicators: Indicator[] = [
  ...everybody,
  { key: 'share_audio', label: '分享录音 ', field: 'share', unit: '次', mark: 3 },
  { key: 'customer_comment', label: '客户评论', field: 'cusComment', unit: '条', mark: 0 },
  { key: 'audio_comment', label: '录音评论', field: 'audioComment', unit: '条', mark: 0 },
]
