/**
 * Label tables for the codes of customers, follow-ups, clues and marketing content. Object keys
 * are strings, so the number 10 and the text "10" find the same label; an unknown code gives
 * undefined, which callers must handle.
 */
type Labels = Record<string, string | undefined>

export const customerEnums: Record<
  'intentLevel' | 'customerStatus' | 'cusStage' | 'hasPhone' | 'followType',
  Labels
> = {
  intentLevel: { 0: '必买', 1: '高意向', 2: '一般意向', 3: '无意向', 4: '意向未知' },
  customerStatus: { 20: '问询', 31: '首访', 32: '复访', 40: '认筹', 50: '认购', 60: '签约' },
  cusStage: { 0: '公客池', 1: '跟进中', 2: '垃圾箱', 3: '待分配' },
  hasPhone: { 0: '无号码', 1: '有号码' },
  followType: {
    10: '推荐',
    20: '问询',
    21: '来电',
    22: '去电',
    23: '微信',
    24: '拜访',
    25: '其他',
    30: '来访',
    31: '首访',
    32: '复访',
    40: '认筹',
    50: '认购',
    60: '签约',
  },
}

/**
 * Values count from 1: "配偶" is 1 and "其他" is 6. Inserting an option shifts the values behind it.
 */
export const jointRefOptions = ['配偶', '父母', '子女', '兄弟姐妹', '朋友', '其他'].map((text, at) => ({
  text,
  value: at + 1,
}))

/** Titles of a clue's circulation log, by `logType`. */
export const trajectoryType: Labels = {
  10: '成为潜客',
  11: '员工分享',
  12: '用户转发',
  13: '自主访问',
  20: '项目分派',
  30: '归属变更',
}

/** Kinds of marketing content; "VR" is the sand table. */
export const cmeTypeEnum: Labels = {
  10: '文章',
  20: '表单',
  30: '传单',
  40: '海报',
  50: '视频',
  60: 'VR',
  90: '活动',
}

/**
 * The way back from label to code, which comes out as text: "文章" gives "10".
 */
export const cmeTypeEnumNum: Labels = Object.fromEntries(
  Object.entries(cmeTypeEnum).map(([code, label]) => [label, code]),
)
