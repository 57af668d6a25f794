/**
 * Supplies the fixed wording, unit and better direction of each deal metric, from which the code
 * lists are derived, so validation and display share one source.
 */
const metric = (label: string, rawValueLabel: string, unit: string, betterDirection = 'higher') => ({
  label,
  rawValueLabel,
  normalizedValueLabel: `标准化${rawValueLabel}`,
  insightLabel: rawValueLabel,
  unit,
  betterDirection,
})

/**
 * Key order matters: the exported code lists follow it, and with them the order of rows and
 * insights. DEAL_COUNT overrides its normalized label because its insight shows the normalized
 * value.
 */
const standard = {
  DEAL_COUNT: { ...metric('成交数量', '成交客户数', '个'), normalizedValueLabel: '月均成交客户数' },
  DEAL_RATE: metric('成交转化', '来访成交率', '%'),
  REVISIT_RATE: metric('复访邀约', '客户复访率', '%'),
  DEAL_CYCLE: metric('成交速度', '平均成交周期', '天', 'lower'),
  HIGH_INTENT_RATE: metric('意向培育', '高意向客户占比', '%'),
}
const medical = {
  BEAUTY_DEAL_RATE: metric('接诊转化', '接诊成交率', '%'),
  BEAUTY_REVISIT_RATE: metric('复诊邀约', '复诊率', '%'),
  BEAUTY_DEAL_CYCLE: metric('成交速度', '平均成交周期', '天', 'lower'),
}

/**
 * Both families share one lookup, so their codes must stay distinct or the medical entry would
 * replace the standard one.
 */
export const dealMetricCatalogue: Record<string, ReturnType<typeof metric>> = { ...standard, ...medical }
export const dealMetricCodes = Object.keys(standard)
export const medicalDealMetricCodes = Object.keys(medical)
export const medicalCommunicationCodes = [
  'needs_discovery',
  'plan_explanation',
  'risk_disclosure',
  'objection_handling',
  'visit_invitation',
]
