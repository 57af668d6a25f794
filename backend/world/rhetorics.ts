/** The standard sales talks, their two levels of titles, and the examples filed under them. */
export interface RhetoricExample {
  titleId: string
  audioId: string
  userId: string
  beginTime: number
  endTime: number
  rhetoricContext: string
}

let newest = 480_000
const title = (rhetoricContext: string) => ({ id: String(++newest), rhetoricContext })
const talk = (rhetoricInfoName: string, titles: Record<string, string[]>) => ({
  id: String(++newest),
  rhetoricInfoName,
  titles: Object.entries(titles).map(([name, children]) => ({
    ...title(name),
    children: children.map(title),
  })),
  examples: [] as RhetoricExample[],
})

export const rhetorics = [
  talk('首访标准说辞', {
    区位交通: ['地铁与通勤', '周边配套'],
    产品讲解: ['三房户型', '采光与朝向'],
    送客: [],
  }),
  talk('价格谈判说辞', { 价格异议: ['与竞品比价', '优惠口径'], 付款方式: ['首付与月供'] }),
  talk('老带新邀约说辞', { 开场: [] }),
  talk('线上咨询应答说辞', { 首次回复: ['均价与户型'], 邀约到访: ['约定时间'] }),
  talk('接待实录汇编', {}),
  talk('竞品应对说辞', {}),
  talk('小区配套说辞', { 出门五分钟: ['公园与商业'] }),
]
// Pasted from a text document, with its marks for line breaks.
const pasted = rhetorics.at(-1)!
pasted.examples.push({
  titleId: pasted.titles[0].id,
  audioId: '701000012',
  userId: '9001',
  beginTime: 60_000,
  endTime: 90_000,
  rhetoricContext: '南门出去就是滨河公园，\u000b西门过马路是菜场和药店，\u000b晚上散步买菜都顺路。',
})

/** Only 云栖雅苑 has written its talks down. */
export const rhetoricsOf = (estateId: string) => (estateId === '1101' ? rhetorics : [])
