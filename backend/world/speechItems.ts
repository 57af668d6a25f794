/*
 * Finds sentences in recordings that contain given words, and keeps what people have judged of
 * them. The items are registered on loading, each tied to one or more models. `speechItems.hits`
 * searches a recording afresh on each call, so changed words take effect at once. Judgements and
 * checks lie in two maps beside the items, under an id that every search builds in the same way,
 * and so they find their hit again.
 */
import { analysisModels, type Model } from './models'
import { recordings, type Recording } from './recordings'
import type { TalkLine } from './talks'

/** Something that a model listens for, by the words that give it away. */
export interface SpeechItem {
  id: string
  /** The models that have it. */
  modelIds: string[]
  group: string
  name: string
  /** Who has to say it; anybody when absent. */
  role?: TalkLine['role']
  /** Which of the two sets of words is in use. */
  hasLabel: 0 | 1
  words: Word[]
  /** Sentences with one of these do not count. */
  unwanted: Word[]
}
export interface Word {
  id: string
  ruleName: string
  ruleValue: string
}

/** Models of these kinds change only when somebody has agreed. */
export const kindsWithApproval = [3]

/**
 * Shared by the words made on loading and those from `newWord`, so ids don't repeat: the first
 * word gets 460001.
 */
let newest = 460000
/**
 * A space separates words, so a phrase given here can't contain one. An empty text gives an empty
 * list.
 */
const wordsOf = (text: string): Word[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map(word => ({ id: String(++newest), ruleName: word, ruleValue: word }))

const talk = ['430001', '430009']
const all: SpeechItem[] = []
function item(
  modelIds: string[],
  group: string,
  name: string,
  words: string,
  { unwanted = '', ...more }: Partial<Pick<SpeechItem, 'role' | 'hasLabel'>> & { unwanted?: string } = {},
) {
  // The id comes from the position: the first item is 450001, the next 450002. New items belong at
  // the end, since one put in between would shift the ids after it. `more` is spread last so that
  // it can replace the default `hasLabel`.
  all.push({
    id: String(450001 + all.length),
    modelIds,
    group,
    name,
    hasLabel: 1,
    words: wordsOf(words),
    unwanted: wordsOf(unwanted),
    ...more,
  })
}
const sale = { role: 'sale' } as const
const customer = { role: 'customer' } as const

item(talk, '区位交通', '地铁距离', '地铁口 地铁站 坐地铁', sale)
item(talk, '区位交通', '通勤时间', '不用换乘 分钟左右 都不用换', sale)
item(talk, '小区配套', '公园与商业', '公园 商业街', sale)
item(talk, '小区配套', '智能安防', '人脸识别 智能门锁', sale)
item(talk, '样板间', '采光与朝向', '朝南 阳光', sale)
item(talk, '样板间', '精装交付', '精装 厨房和卫生间都做好了', sale)
item(['430002'], '家庭成员', '老人居住', '防滑 扶手 起夜', sale)
item(['430002'], '家庭成员', '儿童房', '儿童房 孩子的房间', sale)
item(['430002'], '居住品质', '隔音', '三层玻璃 安静', sale)
item(['430003'], '基本情况', '居住人口', '几个人住 自己住', sale)
item(['430003'], '基本情况', '预算', '预算 希望的价格', sale)
item(['430003'], '购买力', '首付来源', '首付 公积金 贷款还是', sale)
item(['430003'], '购买力', '竞品了解', '其他楼盘 您说的那一套', sale)
// A sentence that names the school district but also says that the education office publishes it
// is not a hit.
item(['430004'], '虚假承诺', '学区承诺', '学区 划片', { ...sale, unwanted: '不能向您保证 教育局公布' })
item(['430004'], '虚假承诺', '收益承诺', '稳赚 一定升值', sale)
item(['430004'], '价格纪律', '私自让价', '优惠 抹掉', { ...sale, hasLabel: 0 })
item(['430005'], '购房动机', '婚房', '结婚 女朋友', customer)
item(['430005'], '购房动机', '孩子上学', '上小学 入学 学区', customer)
item(['430005'], '客户特征', '价格敏感', '买贵 便宜 差十二万 价格谈不拢', customer)
item(['430005'], '客户特征', '老人同住', '我妈妈 老人', customer)
item(talk, '购房保障', '价格备案', '备案', sale)
item(talk, '购房保障', '付款方式', '一次性付款 首付分期', sale)
item(talk, '购房保障', '认购流程', '认购书 转成房款', sale)

/** 1 right, -1 wrong, as somebody has judged. */
const judged = new Map<string, number>()
const checked = new Map<string, number>()
/**
 * Plain substring search, which returns the matching words in the order of the item, not of the
 * sentence.
 */
const found = ({ text }: TalkLine, words: Word[]) =>
  words.map(({ ruleValue }) => ruleValue).filter(word => text.includes(word))

export const speechItems = {
  all,
  find: (id: unknown) => all.find(one => one.id === String(id)),
  ofModel: ({ id }: Model) => all.filter(({ modelIds }) => modelIds.includes(id)),
  // An item of several models counts as the first one's, as `modelId` in a hit does.
  modelOf: ({ modelIds }: SpeechItem) => analysisModels.all.find(({ id }) => id === modelIds[0])!,
  /** Finds where in a recording the item was said, by its current words. */
  hits: (recording: Recording, { id, name, modelIds, role, words, unwanted }: SpeechItem) =>
    recordings.lines(recording).flatMap(line => {
      const matches = found(line, words)
      // One unwanted word discards the whole sentence, however many words match.
      if ((role && role !== line.role) || !matches.length || found(line, unwanted).length) return []
      // Made of item, recording and start time, not of the matched words, so a judgement outlasts
      // a change of words.
      const hitId = `${id}-${recording.id}-${line.beginTime}`
      const { beginTime, endTime, text } = line
      return {
        hitId,
        beginTime,
        endTime,
        text,
        textContext: text,
        matches,
        speechId: id,
        speechName: name,
        modelId: modelIds[0],
        feedback: judged.get(hitId),
        checkStatus: checked.get(hitId),
      }
    }),
  // Undefined until somebody has judged the hit.
  feedbackOf: (hitId: string) => judged.get(hitId),
  checkOf: (hitId: string) => checked.get(hitId),
  judge: (hitId: string, feedback: number) => void judged.set(hitId, feedback),
  check: (hitId: string, status: number) => void checked.set(hitId, status),
  // Only makes the word; the caller has to put it into an item's list.
  newWord: (ruleName: string): Word => ({ id: String(++newest), ruleName, ruleValue: ruleName }),
}
