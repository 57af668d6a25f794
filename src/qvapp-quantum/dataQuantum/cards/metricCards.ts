/*
 * Describes, as plain data, the cards that consist of a few labelled figures and share one
 * component. Each key is a card type, and each entry names the answer's fields with their labels
 * and units, plus an optional total, column count and drill-down page. A key also needs a loader
 * of the same name, or the card is drawn as not open whatever is listed here.
 */
import type { QuantumAnswers } from '../../api/answers'
import { formatStay } from '../../utils/format'

/**
 * An intersection has the fields of all these answers at once, so a field name is accepted if one
 * of them has it. The compiler does not check that the field belongs to the answer of the card
 * that lists it.
 */
export type MetricFigures = QuantumAnswers['lunexPankeExecutionCard'] &
  QuantumAnswers['lunexDealCustomerStats'] &
  QuantumAnswers['lunexRecordingExecutionCard'] &
  QuantumAnswers['lunexPlanExecutionCard'] &
  QuantumAnswers['lunexGoldenUsageCard'] &
  QuantumAnswers['vorclawUsageCard'] &
  QuantumAnswers['rhetoricCardStat']
/**
 * A formatter is the fourth element, so a metric that has one must fill the unit's place too, as
 * `durationSeconds` does.
 */
type Metric = [field: keyof MetricFigures, label: string, unit?: string, format?: (value: unknown) => string]

interface MetricCardSpec {
  metrics: Metric[]
  /** The field of the figure above the metrics. */
  total?: keyof MetricFigures
  /**
   * Set to 2 for the card with four metrics and to 3 for those with five or six; cards with two or
   * three metrics leave it out.
   */
  columns?: number
  /** The drill-down page, and the text of the link to it. */
  page?: string
  link?: string
}

export const metricCards: Record<string, MetricCardSpec> = {
  lunex_panke: {
    metrics: [
      ['expectedPankeTotal', '应盘客总数'],
      ['completedPankeRate', '已盘客执行率', '%'],
      ['untradedPankeRate', '未成交盘客', '%'],
      ['tradedPankeRate', '已成交盘客', '%'],
    ],
    columns: 2,
    page: 'lunexPanke',
    link: '查看更多',
  },
  lunex_deal: {
    total: 'dealTotal',
    metrics: [
      ['firstDealCount', '初诊成交', '人'],
      ['returnDealCount', '复诊成交', '人'],
      ['untradedCount', '未成交', '人'],
      ['firstDealRate', '初诊成交率', '%'],
      ['returnDealRate', '复诊成交率', '%'],
      ['dealRate', '总成交率', '%'],
    ],
    columns: 3,
    page: 'lunexDeal',
  },
  lunex_recording: {
    metrics: [
      ['expectedCount', '应录音', '次'],
      ['recordedCount', '已录音', '次'],
      ['missedCount', '未录音', '次'],
      ['recordingRate', '录音执行率', '%'],
      ['avgMinutes', '平均时长', '分钟'],
    ],
    columns: 3,
    page: 'lunexRecording',
  },
  lunex_plan: {
    metrics: [
      ['planCount', '分享方案', '份'],
      ['openedCount', '已查看', '份'],
      ['clickCount', '点击次数', '次'],
      ['planRate', '方案执行率', '%'],
      ['openRate', '查看率', '%'],
    ],
    columns: 3,
    page: 'lunexPlan',
  },
  golden_usage: {
    metrics: [
      ['accessCount', '调用使用频次', '次'],
      ['durationSeconds', '总停留时长', '', formatStay],
    ],
    page: 'goldenUsage',
  },
  vorclaw_usage: {
    metrics: [
      ['creditSpent', '积分消耗', '分'],
      ['accessCount', '点击次数', '次'],
      ['conversationRounds', '对话轮次', '轮'],
    ],
    page: 'vorclawUsage',
  },
  sales_speech_stat: {
    metrics: [
      ['rhetoricCount', '标准说辞', '套'],
      ['titleCount', '说辞要点', '个'],
      ['exampleCount', '优秀案例', '条'],
    ],
  },
}
