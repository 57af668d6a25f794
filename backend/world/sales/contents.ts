/** The project's marketing contents, and how visitors looked at them online. */
import { estateOf } from '../organisation'
import { chance } from '../random'
import { day, minute, msOf, stamp } from '../time'
import { type EstateClue, estateClues } from './estateClues'
import { makeId, perEstate } from './perEstate'

export interface Content {
  id: string
  /** 10 article, 20 form, 30 leaflet, 40 poster, 50 video, 60 sand table, 90 event. */
  cmeType: number
  title: string
  imgUrl: string
  /** Shares that users have reported, by their id. */
  sharedBy: string[]
}

export interface ContentView {
  id: string
  content: Content
  time: string
  seconds: number
  /** How many people passed it on between the consultant and the visitor. */
  forwards: number
}

const titles: Record<number, string> = {
  10: '一文看懂{}的五大亮点|118㎡三房户型全解析|从家到地铁站，步行实测六分钟|周边学校与入学政策梳理|本月工程进度播报|精装交付标准逐项公开|首套房贷款怎么算更划算|园林实景开放，邀您先睹为快|物业服务的二十四小时|改善置换的三个关键问题|车位配比与人车分流设计|业主故事：我们为什么选择这里',
  20: '预约看房登记|购房需求小调查',
  30: '{}在售户型一览|本月购房优惠速览',
  40: '早安，{}|周末样板间开放|老带新，享两万元礼遇|推窗见园的四房生活',
  50: '三分钟看完样板间|航拍{}全景|设计师讲户型',
  60: '{}全景沙盘|118㎡样板间漫游',
  90: '周末亲子烘焙课|业主答谢音乐会',
}
const pictures = ['garden', 'show-flat', 'building', 'floor-plan']

const ofEstate = perEstate(estateId =>
  Object.entries(titles)
    .flatMap(([cmeType, list]) => list.split('|').map(title => ({ cmeType: Number(cmeType), title })))
    .map<Content>(({ cmeType, title }, at) => ({
      id: makeId(57, estateId, at + 1),
      cmeType,
      title: title.replace('{}', estateOf(estateId)?.name ?? ''),
      imgUrl: `/oss/estate/${pictures[at % pictures.length]}.png`,
      sharedBy: [],
    })),
)

const known = new WeakMap<EstateClue, ContentView[]>()

function sampleViews(clue: EstateClue): ContentView[] {
  const luck = chance(Number(clue.id))
  const [first, last] = [msOf(clue.addTime), msOf(clue.latestVisitTime)]
  const count = last - first > day ? luck.between(3, 9) : luck.between(1, 2)
  return Array.from({ length: count }, (_, at) => ({
    id: `${clue.id}${at}`,
    content: luck.pick(ofEstate(clue.estateId)),
    time: stamp(
      at === count - 1 ? last : first + Math.floor(((last - first) * at) / count / minute) * minute,
    ),
    seconds: luck.between(12, 420),
    forwards: luck.is(0.7) ? 0 : luck.between(1, 4),
  }))
}

/** Oldest first; the last view is the clue's `latestVisitTime`. */
function viewsOf(clue: EstateClue) {
  if (!known.has(clue)) known.set(clue, sampleViews(clue))
  return known.get(clue)!
}

export const contents = {
  ofEstate,
  find: (estateId: string, id: unknown) => ofEstate(estateId).find(one => one.id === String(id)),
  viewsOf,
  /** Every view of the project, with the clue who made it. */
  views: (estateId: string) =>
    estateClues.ofEstate(estateId).flatMap(clue => viewsOf(clue).map(view => ({ ...view, clue }))),
}
