/*
 * Cuts the sample talks into scenes, each with a time range, a summary and alerts. The table of
 * sketches says at which transcript line a scene ends, and `scenesOf` turns these indexes into
 * milliseconds by reading the transcript that `linesOf` picks. `scenes.ofTalk` does this at the
 * first request and keeps the result, while `pushed` is put together on loading from parts of the
 * first visit, the deposit talk and two silent stretches. `scenes.lines` goes the other way, from
 * a scene back to the lines spoken in it.
 */
import deposit from '../assets/sounds/deposit.json'
import type { TalkLine, TalkName } from './talks'
import { talks } from './talks'

/** A stretch of a talk as the real-time analysis sees it: about a minute of a reception. */
export interface Scene {
  /**
   * The deposit talk is no `TalkName`: its transcript is imported here directly, and its scenes
   * are reached through `pushed`.
   */
  talk: TalkName | 'deposit'
  /** ms in the sound. */
  from: number
  /**
   * Exclusive: `scenes.lines` leaves out a line that begins exactly here.
   */
  to: number
  theme: string
  summary: string
  /** What the customer wants or fears, for the template that notes only that. */
  need: string
  /** 20 pushed to close, 30 about to be lost, 40 another risk. */
  tags: number[]
  /** What the consultant's manager should know, by tag. */
  alerts: Partial<Record<number, string>>
}

/**
 * `lastLine` is a zero-based index into `linesOf(talk)` and belongs to the scene itself. The
 * indexes must rise within a talk and stay inside the transcript, or `scenesOf` reads a line that
 * does not exist and throws.
 */
type Sketch = [lastLine: number, theme: string, summary: string, need?: string, alerts?: Scene['alerts']]

const sketches: Partial<Record<Scene['talk'], Sketch[]>> = {
  'first-visit': [
    [5, '接待开场', '客户首次到访，由三号楼的老业主推荐，顾问说明了双方的物业费优惠。'],
    [11, '居住现状', '客户明年结婚，买来自住；目前在城西租房，每月 4500 元。', '婚房自住，明年结婚前后入住'],
    [
      20,
      '小区与交通',
      '在沙盘介绍了公园、商业街和地铁。客户在滨江上班，女友在钱江新城，四十分钟以内可以接受。',
      '通勤四十分钟以内，女友喜欢跑步',
    ],
    [
      28,
      '户型与预算',
      '客户在两房和小三房之间犹豫：担心有了孩子不够住，预算 260 万上下，首付要父母支持一部分。',
      '两房或小三房，总价 260 万上下',
    ],
    [
      36,
      '首付与月供',
      '两人公积金都满五年，组合贷款后每月实付约 5000 元，和房租差不多。',
      '月供不高于现在的房租',
    ],
    [39, '装修标准', '客户希望带装修，顾问说明精装交付的范围，并提醒预留家具预算。', '带装修，省事'],
    [
      47,
      '参观样板间',
      '看了 105㎡ 小三房：厨房、飘窗和可以改成儿童房的书房都讲到了。',
      '厨房要大，女友喜欢做饭',
    ],
    [52, '楼层要求', '层高没有异议；客户不考虑五楼以下，六楼以上还有七套。', '六楼以上，怕潮湿和蚊子'],
    [59, '交付时间', '明年六月底交付，赶得上婚期；客户担心延期，顾问邀请参加工地开放日。', '担心延期交付'],
    [
      63,
      '竞品对比',
      '客户看过金沙学府，价格更低，但走到地铁站要二十分钟，还在犹豫。',
      '在和金沙学府比较',
      {
        30: '客户正在比较**金沙学府**，对方价格更低。顾问只讲了地铁距离，还没有算清两边的总花费，建议现场列出对比。',
      },
    ],
    [
      67,
      '价格顾虑',
      '客户怕买贵，想再比较；顾问答应发送近三个月的同户型成交价。',
      '怕买贵，想再比较',
      {
        30: '客户明确说“怕买贵了，想再比较比较”。价格顾虑没有化解，建议离场前给出**近三个月成交价**，并约好下一次见面。',
      },
    ],
    [75, '邀约复访', '已加微信，约周日下午两点带女友复看，顾问提前准备两个楼层。', '周日下午两点带女友复看'],
  ],
  deposit: [
    [
      5,
      '报价与定金',
      '顾问报出 268 万，并以“优惠今天晚上结束”请客户当天交定金；客户说女友还没看过，一个人定不了。',
      '要和女友一起决定',
      {
        20: '客户还没有和女友一起看房，顾问就用**当天截止的优惠**请他交定金。建议先约好复看时间，再谈定金。',
      },
    ],
    [
      10,
      '催促下定',
      '顾问提出先交两万留房，又说另一组客户也在问；客户质疑“这么巧”，并担心定金不能退。',
      '担心定金不能退',
      {
        20: '顾问连续三次请客户当天下定，并说**定金可以退**，这与认购规则不符。客户已经起疑，建议停止催促，说清定金规则。',
      },
    ],
    [
      17,
      '客户反感',
      '客户说“不要催我”，金沙学府明天约他看房，可以便宜八万，远一点也会考虑。',
      '反感催促，金沙学府便宜八万',
      {
        20: '客户说“你不要催我，买房子不是买菜”，顾问仍以涨价施压。建议经理**马上介入**，换个话题。',
        30: '客户被催得不放心，**明天要去看金沙学府**，对方便宜八万。建议今天离场前请经理见一面，给出书面的价格说明。',
      },
    ],
    [
      23,
      '重新约定',
      '顾问道歉，房源免费保留到周日下午，客户同意和女友一起来看过再决定。',
      '周日下午两点复看',
    ],
  ],
  'second-visit': [
    [10, '家庭结构', '客户第二次到访，一家四口，老人要过来同住，两房不够住，改看三房。', '三房，老人同住'],
    [20, '参观样板间', '看 118㎡ 三房：主卧和老人房都朝南，卫生间没有台阶。', '朝南，方便老人'],
    [27, '噪音与楼栋', '客户担心北面的马路，关窗后满意；顾问建议后排六号楼。', '安静，后排楼栋'],
    [38, '学区', '今年在实验小学范围内；顾问没有承诺明年，客户反而放心。', '孩子明年上小学'],
    [
      47,
      '预算与竞品',
      '预算 360 万以内；客户提到湖畔云庐的三房只要 330 万，顾问说明面积和交付时间不同。',
      '总价 360 万以内',
      { 30: '客户拿**湖畔云庐**比较总价，差 22 万。对比表还没有给到客户，建议当天发送。' },
    ],
    [
      55,
      '首付安排',
      '老房挂牌两个月没有卖出，首付差二十多万；顾问申请半年分期。',
      '首付分期半年',
      { 30: '老房没有卖掉，**首付差二十多万**。分期能否批到半年决定客户会不会离开，建议明天一早答复。' },
    ],
    [62, '物业与车位', '物业费每月 378 元，车位先租一个。', '先租一个车位'],
    [71, '邀约复访', '约周六上午十点带先生和老人再来，晚上六点前发送学区文件和对比表。', '周六上午复看'],
  ],
  'price-talk': [
    [7, '报价分歧', '客户看中六号楼九楼，希望 345 万成交，当前报价 352 万。', '345 万以内'],
    [
      13,
      '付款方式',
      '一次性付款优惠后为 346.7 万，差不到两万，顾问去请示经理。',
      '一次性付款，再减两万',
      { 40: '只差**不到两万**，客户在现场等答复。经理不在会让他转向别处，建议十分钟内回复。' },
    ],
    [17, '降价担心', '客户担心以后降价，看过备案价后表示相信。', '担心以后降价'],
    [24, '认购准备', '今晚八点前答复，批下来明天上午签认购书，定金五万。', '明天上午签认购书'],
  ],
  consultation: [
    [8, '皮肤状况', '换季泛红一个月，两颊有浅斑，已停用新面霜。', '改善泛红和浅斑'],
    [17, '检测结果', '检测为轻度敏感，斑在表层，与日晒有关。', '担心是否严重'],
    [
      24,
      '安全顾虑',
      '客户的朋友做完激光后反黑，她有些害怕；咨询师建议先修护，今天不做光电。',
      '担心反黑',
      {
        30: '客户听说过**反黑**的例子，心里害怕。咨询师没有急着推项目，做得对；建议再给她看同类肤质的恢复记录。',
      },
    ],
    [33, '方案说明', '先用两周敷料，再做三次光子嫩肤，每次间隔一个月。', '疼痛轻'],
    [38, '恢复期', '第二天可以化淡妆，不影响上班；由医生操作。', '不能请假'],
    [
      45,
      '费用对比',
      '三次 7800 元；客户提到禾颜门诊只要五千多，可以做一次付一次。',
      '8000 元以内，分次付款',
      { 30: '客户在比较**禾颜门诊**，对方便宜两千多元。建议把修护和仪器型号写进报价单，让她带走。' },
    ],
    [51, '用后护理', '今天先带敷料回去，刺痛超过十分钟就洗掉并联系医生。', '晚上也要有人回复'],
    [57, '预约复诊', '约下周五下午四点半复诊。', '周五四点以后'],
  ],
  short: [[4, '路过问价', '客户路过询价，均价两万九左右，带走了户型图。', '了解价格']],
}

/**
 * `role` is widened to a string because the imported JSON of the deposit talk has no narrower type
 * for it.
 */
const linesOf = (
  talk: Scene['talk'],
): (Pick<TalkLine, 'beginTime' | 'endTime' | 'text'> & { role: string })[] =>
  talk === 'deposit' ? deposit.lines : talks.get(talk).lines

/**
 * Half a minute without theme, tags or alerts: `quiet(40_000)` runs from 40,000 to 70,000 ms.
 */
const quiet = (from: number): Scene => ({
  talk: 'quiet',
  from,
  to: from + 30_000,
  theme: '',
  summary: '',
  need: '',
  tags: [],
  alerts: {},
})

/**
 * A talk without sketches gives an empty list.
 */
function scenesOf(talk: Scene['talk']): Scene[] {
  const lines = linesOf(talk)
  // Index of the line that opens the current scene. It is carried from one sketch to the next, so
  // the callback relies on running in the order of the table.
  let first = 0
  return (sketches[talk] ?? []).map(([last, theme, summary, need = '', alerts = {}]) => {
    // The range gets 300 ms of room at both ends, held at 0 so that a talk whose first line begins
    // at 100 ms does not start at -200. Tags come from the keys of the alerts, which are strings
    // until `Number` converts them: alerts for 20 and 30 give [20, 30].
    const scene = {
      talk,
      from: Math.max(0, lines[first].beginTime - 300),
      to: lines[last].endTime + 300,
      theme,
      summary,
      need,
      tags: Object.keys(alerts).map(Number),
      alerts,
    }
    first = last + 1
    return scene
  })
}

/**
 * Kept apart because `pushed` needs it twice: all scenes but the last at its start, and the last
 * one, the invitation to return, at its end.
 */
const firstVisit = scenesOf('first-visit')
/**
 * The quiet talk has no sketches, so without this entry `ofTalk` would give it no scenes.
 */
const known = new Map<TalkName, Scene[]>([['quiet', [quiet(0), quiet(40_000)]]])

export const scenes = {
  // The start of a line alone decides, so a line that is still being spoken at `to` comes back
  // whole.
  lines: ({ talk, from, to }: Scene) =>
    linesOf(talk).filter(({ beginTime }) => beginTime >= from && beginTime < to),
  // Later calls get the same array and scene objects, so a change made by one caller shows up for
  // the next.
  ofTalk(talk: TalkName): Scene[] {
    if (!known.has(talk)) known.set(talk, scenesOf(talk))
    return known.get(talk)!
  },
  /** A reception that goes wrong on the way: long enough to follow it. */
  pushed: [
    ...firstVisit.slice(0, -1),
    ...scenesOf('deposit'),
    quiet(0),
    quiet(40_000),
    ...firstVisit.slice(-1),
  ],
  quiet,
}
