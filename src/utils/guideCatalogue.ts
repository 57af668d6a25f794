/** The pictures of the first-use guides, and the flag that says that each was shown. */
import { persistPrefix } from '@/constants/storage'

/** A picture with a place of its own; the others fill the screen. */
export interface PlacedPicture {
  url: string
  /**
   * The placed pictures below are 100vw wide with a height in vw, so they keep their proportions
   * on any screen width.
   */
  width: string
  height: string
  /**
   * `top` goes with `marginTop` and `bottom` with `marginBottom`: a picture hangs from one edge,
   * as `above` and `below` set it.
   */
  top?: string
  bottom?: string
  marginTop?: string
  marginBottom?: string
  hideMask?: boolean
}

/**
 * `texts` runs parallel to `list`: the text at an index belongs to the picture at that index, so
 * add, move or remove both together.
 */
export interface Guide {
  storageKey: string
  list: (string | PlacedPicture)[]
  /** What each picture says, for screen readers. */
  texts: string[]
}

const crm = '/vazaviv/crm/iVorane'
const vorane = '/vazaviv/vorane'

/**
 * Takes the file name without its ending. On a positioned picture the negative margin shifts it
 * 24px further down than `bottom` says, so with `0px` its lower end lies past the edge.
 */
const below = (name: string, height: string, bottom: string): PlacedPicture => ({
  url: `${vorane}/${name}.webp`,
  width: '100vw',
  height,
  bottom,
  marginBottom: '-24px',
})

/**
 * The margin differs by picture and adds to `top`: 145px with -44px puts the upper edge at 101px.
 */
const above = (name: string, height: string, top: string, marginTop: string): PlacedPicture => ({
  url: `${vorane}/${name}.webp`,
  width: '100vw',
  height,
  top,
  marginTop,
})

/** Paths on the static-file host, and what the pictures say. */
const guides = {
  customer: {
    list: [`${vorane}/iVorane/Frame_1410081101@2x.png`],
    texts: ['客户的动态和提醒都在卡片上，点一下打开详情'],
  },
  tempGroupTopGuide: {
    list: [`${crm}/Frame12@2x.png`],
    texts: ['常用的分组可以置顶，在工作台一步打开'],
  },
  customerDetailGuide: {
    list: [`${crm}/Frame8@2x.png`],
    texts: ['客户的画像、来访和跟进都在这一页'],
  },
  aiListGuide: {
    list: [`${crm}/Frame9@2x.png`],
    texts: ['长按常用的智能体，可以把它置顶到工作台'],
  },
  tempGroupGuide: {
    list: [`${crm}/Frame10@2x.png`, `${crm}/Frame11@2x.png`],
    texts: ['勾选几位客户，放进一个临时分组', '临时分组在这里，随时可以打开和管理'],
  },
  selectPopGuide: {
    list: [`${crm}/Frame13@2x.png`],
    texts: ['按住方框往下滑，一次选中多项'],
  },
  aiLibraryGuide: {
    list: [`${crm}/resource-guide.png`],
    texts: ['说明书、户型和政策都在知识库，搜索后可直接发给客户'],
  },
  pinTopGuide: {
    list: [`${vorane}/iVorane/Frame_1410081102@2x.png`],
    texts: ['把常用的客户和分组置顶，在工作台一步打开'],
  },
  customerDetailGuideV432: {
    list: [
      { ...above('customer-v4.3.2_1', '109.6vw', '0px', '-22px'), hideMask: true },
      below('customer-v432_2', '127.73vw', '30vw'),
      below('customer-v432_3', '64.27vw', '0px'),
    ],
    texts: [
      '客户资料在这里，点一下查看和修改',
      '每次来访的录音和总结按时间排在这里',
      '跟进、打电话和来访，都在这一行',
    ],
  },
  customerListV432: {
    list: [
      above('customer-list-v432_1', '72vw', '145px', '-44px'),
      below('customer-list-v432_2', '177.87vw', '0px'),
    ],
    texts: ['按分组和条件筛选客户', '提醒、来访和意向都写在客户卡片上'],
  },
  quantumIndexGuide: {
    list: [above('board-guide', '88vw', '190px', '0px')],
    texts: ['长按卡片，设置要看的数据。点击数字，查看团队和顾问的明细'],
  },
  groupManageV432: {
    list: [
      below('group-manage-v432_1', '61.07vw', '74.67vw'),
      below('group-manage-v432_2', '64vw', '74.67vw'),
    ],
    texts: ['长按分组，拖动调整顺序', '点开分组，改名或删除'],
  },
} satisfies Record<string, Omit<Guide, 'storageKey'>>

/**
 * The storage key is built from the guide's name, so renaming an entry in `guides` also changes
 * the key, and a flag kept under the old one is no longer found. The cast brings back the names,
 * which `Object.fromEntries` loses.
 */
export const guideCatalogue = Object.fromEntries(
  Object.entries(guides).map(([name, guide]) => [name, { storageKey: persistPrefix + name, ...guide }]),
) as Record<keyof typeof guides, Guide>
