/** The states of an agent's report, by their code. */
export const reportStates =
  '待补全 待确客 有效 已到访 已认筹 已认购 已签约 已结佣 到访逾期 成交逾期 无效'.split(' ')

const tagColors: Record<string, { background: string; color: string } | undefined> = {
  2: { background: '#E9F9F5', color: '#3AA58A' },
  10: { background: '#FCEDEC', color: '#C23A30' },
}

export const reportStateStyle = (status?: number | null) =>
  tagColors[status ?? ''] ?? { background: '#f6f8f9', color: '#69718a' }
