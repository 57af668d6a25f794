const titles: Record<string, string> = {
  2: '首访总量',
  3: '复访总量',
  4: '多次来访',
  5: '特殊来访',
  6: '来访客户',
  8: '仅主销/有辅销',
  9: '录音总量',
  10: '录音异常',
}
const lists: Record<string, string> = {
  6: 'aiCard/archivesList',
  9: 'resouce/voiceList',
  10: 'resouce/voiceList',
}

export const figureOf = (type: unknown) => ({
  title: titles[String(type)] ?? '来访总量',
  unit: ['9', '10'].includes(String(type)) ? '条' : '组',
  listPage: `/qvapp-aicard/${lists[String(type)] ?? 'aiCard/visitList'}`,
})

/** 1 a bad rise, 2 a good fall (special visits); 3 a plain rise, 4 a plain fall; 0 no change. */
export function ringRateStatus(type: unknown, change: unknown) {
  if (!Number(change)) return 0
  return (Number(type) === 5 ? 1 : 3) + (Number(change) > 0 ? 0 : 1)
}
