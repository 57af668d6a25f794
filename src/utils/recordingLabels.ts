/** Processing states of a recording. */
export const AudioStatus = {
  waiting: 0,
  transcribing: 1,
  transcribed: 2,
  analysing: 3,
  analysed: 4,
  transcriptionFailed: 5,
  analysisFailed: 6,
} as const

export type AudioStatus = (typeof AudioStatus)[keyof typeof AudioStatus]

export const audioStatusText: Record<number, string> = {
  0: '待转写',
  1: '文本转写中',
  2: '文本转写成功',
  3: '分析中',
  4: '分析完成',
  5: '文本转写失败',
  6: '分析失败',
}

/** Business scenes of the recording centre. */
export const recordingSceneLabels: Record<string, string> = {
  general: '通用录音',
  meeting: '会议录音',
  interview: '客户面谈',
  'panke-sop': '盘客录音',
  'panke-sale': '盘销录音',
}

export const recordingFlagLabels = {
  validity: { 0: '无效', 1: '有效' } as Record<number, string>,
  visitBinding: { cur: '近期来访单', true: '已关联录音', false: '未关联录音' },
  invalidReasons: ['录音过短', '空录音', '声音模糊', '其他'],
}

/** Kinds of analysis model; `tint` lies behind the label. */
export const modelTypeLabels: Record<number, { label: string; tint: string }> = {
  1: { label: '销讲模型', tint: '#0c5eff1a' },
  2: { label: '需求挖掘', tint: '#722ed11a' },
  3: { label: '风控模型', tint: '#46b57824' },
  4: { label: '标签模型', tint: '#1AFF9E0D' },
}

const rateLabels: Record<string, string> = {
  0.5: '0.5x',
  0.8: '0.8x',
  1: '1.0x',
  1.25: '1.25x',
  1.5: '1.5x',
  2: '2.0x',
}

export const playbackRateOptions = {
  labels: rateLabels,
  /** What speed pickers offer. */
  list: [0.5, 0.8, 1, 1.5, 2].map(value => ({ value, label: rateLabels[value] })),
}

/** Aliases of prompts that count as portrait dimensions of a customer. */
export const portraitDimensionNames = [
  '购房目的',
  '工作地',
  '收入情况',
  '现住地',
  '购房预算',
  '客户白描',
  '置业次数',
  '贷款比例',
  '家庭结构',
]

/** Analysing and analysed recordings have a transcript too, and so have those whose analysis failed. */
export const hasTranscript = (status?: number) =>
  status === AudioStatus.transcribed ||
  status === AudioStatus.analysing ||
  status === AudioStatus.analysed ||
  status === AudioStatus.analysisFailed
