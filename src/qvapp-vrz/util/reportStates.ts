/** The states of an agent's report, by their code. */
export const reportStates =
  '待补全 待确客 有效 已到访 已认筹 已认购 已签约 已结佣 到访逾期 成交逾期 无效'.split(' ')

const tagColors: Record<string, { textColor: string; bgColor: string } | undefined> = {
  2: { textColor: '#3AA58A', bgColor: '#E9F9F5' },
  10: { textColor: '#C23A30', bgColor: '#FCEDEC' },
}

/** The colours of a state's `QvTag`. */
export const reportStateColors = (status?: number | null) =>
  tagColors[status ?? ''] ?? { textColor: '#69718a', bgColor: '#f6f8f9' }
