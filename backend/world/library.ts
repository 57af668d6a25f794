/*
 * Holds the knowledge base as one flat array, built once when the module loads. `ofProject` turns
 * short sketches into full records by filling in defaults, and `library` searches the result by
 * project or by id. Folders are entries like files; the tree comes from comparing a file's `dirId`
 * with a folder's `id`. Lookups return the records themselves, not copies, so a change to one is
 * seen by later callers.
 */
import { dayAt } from './time'

/** A file of a project's knowledge base. */
export interface LibraryFile {
  id: string
  estateId: string
  /** The folder that holds it; "0" is the root. */
  dirId: string
  name: string
  type: 'doc' | 'picture' | 'video' | 'audio' | 'dir'
  /** A line of what is in it. */
  content: string
  updateTime: string
  /**
   * `library` filters by neither this nor `state`: files marked RISK or RECYCLED come back with
   * the rest, and callers have to tell them apart.
   */
  risk: 'NORMAL' | 'RISK'
  state: 'NORMAL' | 'RECYCLED'
  /** Path of the file's bytes; empty for a folder. */
  path: string
  /** Of files whose names don't tell it. */
  fileExtension?: string
  /**
   * Every entry has the default of 120,000, folders included, so it doesn't tell the length of
   * what is behind `path`.
   */
  size: number
}

type Sketch = Pick<LibraryFile, 'id' | 'name' | 'type'> & Partial<LibraryFile>
/**
 * Entries may share one document, as 5121 and 5173 do, so a path doesn't identify a file.
 */
const document = (name: string) => `/local-backend/library/${name}.pdf`

/**
 * The sketch is spread last and wins over the defaults. Without a time of its own, an entry is
 * dated by its place: the first today, the second yesterday, the thirtieth 29 days ago. Inserting
 * one in the middle shifts the dates of those behind it.
 */
const ofProject = (estateId: string, ...sketches: Sketch[]): LibraryFile[] =>
  sketches.map((sketch, index) => ({
    estateId,
    dirId: '0',
    content: '',
    updateTime: dayAt(-index, '10:20'),
    risk: 'NORMAL',
    state: 'NORMAL',
    path: '',
    size: 120_000,
    ...sketch,
  }))

/**
 * Ids must be unique across projects, because `find` stops at the first match; the weekly minutes
 * take 5151 to 5162. The explicit dates, 40 to 43 days back, are older than the oldest default of
 * 29 days, so they don't mix with the others when sorted by time.
 */
const all: LibraryFile[] = [
  ...ofProject(
    '1101',
    { id: '5101', name: '户型资料', type: 'dir' },
    { id: '5102', name: '销售政策', type: 'dir' },
    {
      id: '5111',
      dirId: '5101',
      name: '林语湖景组团户型手册.pdf',
      type: 'doc',
      content: '89㎡、118㎡、143㎡ 户型与采光说明',
      path: document('house-types'),
    },
    {
      id: '5112',
      dirId: '5101',
      name: '林语湖景样板间.jpg',
      type: 'picture',
      content: '118㎡ 三房样板间实景',
      path: '/oss/house/sample-room.png',
    },
    {
      id: '5113',
      dirId: '5101',
      name: '林语湖景航拍.mp4',
      type: 'video',
      content: '项目与云栖湖的位置关系',
      path: '/local-backend/documents/show-flat.mp4',
    },
    {
      id: '5121',
      dirId: '5102',
      name: '价格与付款政策',
      type: 'doc',
      content: '一次性、商业贷款与首付分期',
      path: document('price-policy'),
    },
    {
      id: '5122',
      dirId: '5102',
      name: '学区与配套说明.pdf',
      type: 'doc',
      content: '学校、地铁与商业',
      path: document('school-district'),
    },
    {
      id: '5123',
      dirId: '5102',
      name: '林语湖景旧版价格表.pdf',
      type: 'doc',
      state: 'RECYCLED',
      path: document('price-policy'),
    },
    {
      id: '5124',
      dirId: '5102',
      name: '林语湖景竞品对比（待审核）.pdf',
      type: 'doc',
      risk: 'RISK',
      path: document('price-policy'),
    },
    {
      id: '5131',
      name: '项目讲解录音.mp3',
      type: 'audio',
      content: '金牌顾问的沙盘讲解',
      path: '/local-backend/device/first-visit.mp3',
    },
    { id: '5141', name: '培训资料', type: 'dir' },
    { id: '5142', dirId: '5141', name: '新人培训', type: 'dir' },
    { id: '5143', dirId: '5142', name: '案场演练', type: 'dir' },
    { id: '5144', dirId: '5143', name: '考核记录', type: 'dir' },
    {
      id: '5171',
      dirId: '5102',
      name: '3#楼价目表.xlsx',
      type: 'doc',
      fileExtension: 'xlsx',
      path: document('price-policy'),
      updateTime: dayAt(-40, '09:30'),
    },
    {
      id: '5172',
      dirId: '5101',
      name: '样板间 No.3a',
      type: 'picture',
      fileExtension: 'png',
      path: '/oss/house/sample-room.png',
      updateTime: dayAt(-41, '09:30'),
    },
    {
      id: '5173',
      dirId: '5102',
      name: '价格表',
      type: 'doc',
      fileExtension: 'pdf',
      path: document('price-policy'),
      updateTime: dayAt(-42, '09:30'),
    },
    {
      id: '5174',
      dirId: '5102',
      name: '周边公园说明.pdf',
      type: 'doc',
      // Two passages.
      content:
        '滨河公园在小区南门外，步行约 300 米，沿河步道全长 2.4 公里，早晚都有不少业主散步和慢跑。公园里有两处儿童乐园、一片沙坑和一座带更衣室的篮球场，春秋两季由街道组织亲子活动，业主凭门禁卡可以免费停车两小时。\n' +
        '城市中央公园在地铁下一站，开车约 8 分钟，占地 42 公顷，有图书馆、植物园和露天剧场。二期正在建设，计划明年秋天开放，届时会有一条自行车道从小区东侧直通公园；讲解时请说明时间以政府公布为准，不要承诺。',
      path: document('school-district'),
      updateTime: dayAt(-43, '09:30'),
    },
    ...Array.from({ length: 12 }, (_, week) => ({
      id: String(5151 + week),
      dirId: '5141',
      name: `第${week + 1}周晨会纪要.pdf`,
      type: 'doc' as const,
      path: document('floor-plan'),
    })),
  ),
  ...ofProject('1102', {
    id: '5201',
    name: '江湾壹号户型手册.pdf',
    type: 'doc',
    path: document('house-types'),
  }),
  // The personal knowledge base, which belongs to no project.
  ...ofProject(
    'personal',
    { id: '5901', name: '我的带看讲解提纲.pdf', type: 'doc', path: document('house-types') },
    { id: '5902', name: '首付与月供测算笔记.pdf', type: 'doc', path: document('price-policy') },
    { id: '5903', name: '学区问题应答整理.pdf', type: 'doc', path: document('school-district') },
  ),
  ...ofProject('1201', { id: '5301', name: '项目介绍.pdf', type: 'doc', path: document('school-district') }),
]

export const library = {
  // Keeps the order of the array; an unknown project gives an empty list.
  ofEstate: (estateId: string) => all.filter(file => file.estateId === estateId),
  // Takes a number as well as a text: 5111 and '5111' find the same file.
  find: (id: unknown) => all.find(file => file.id === String(id)),
}
