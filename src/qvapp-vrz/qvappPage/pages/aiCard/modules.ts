/*
 * Converts the card's modules from the stored JSON text into arrays, checks a module before it is
 * saved and places it in the list. The pages pass the card and its modules to each other through
 * the events declared here, always with `attach` as an array.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { cardApi } from '@/vorenza/qv-base/api/card'
import type { AiCardInfo } from '@/vorenza/qv-base/api/card'

export type ModeType = 'video' | 'image' | 'article'

/**
 * An article keeps its text in `content`, the other kinds keep their material in `list`;
 * moduleProblem demands whichever one fits.
 */
export interface AiCardModule {
  id: number
  modeType: ModeType
  modeTitle: string
  showWay: string
  list: { url: string; id: number }[]
  content: string
}

/** The card as the pages hold it: the service stores `attach` as JSON text. */
export type AiCard = Omit<AiCardInfo, 'attach'> & { attach: AiCardModule[] }

export interface ModuleParams {
  modeType: ModeType
  attach: AiCardModule[]
  type: 'add' | 'edit'
  activeIndex: number
}

declare module '@/platform/events' {
  interface Events {
    /** For the page that was just opened. */
    aiCardEditGetCardInfo: { cardInfo: AiCard }
    aiCardEditGetParams: ModuleParams
    /** All modules of the card, with the one that was saved. */
    aiCardAddModuleSaveForm: AiCardModule[]
    aiCardEditRefreshCardInfo: undefined
  }
}

export const moduleKinds = [
  { label: '视频', value: 'video' },
  { label: '图片', value: 'image' },
  { label: '文章', value: 'article' },
] as const

/**
 * `videoBytes` is 200 × 1024 × 1024.
 */
export const limits = { modules: 10, video: 5, image: 10, videoBytes: 209715200 }

export const newModule = (modeType: ModeType): AiCardModule => ({
  modeType,
  showWay: 'singleRow',
  modeTitle: '',
  list: [],
  id: Date.now(),
  content: '',
})

/**
 * An empty `attach` skips JSON.parse, which would throw on it; malformed text still throws to the
 * caller. The `list` of each module is normalised too, because moduleProblem reads its length.
 */
export function readCard(info: AiCardInfo): AiCard {
  const stored: AiCardModule[] = listOf(info.attach && JSON.parse(info.attach))
  return { ...info, attach: stored.map(module => ({ ...module, list: listOf(module.list) })) }
}

export const loadCard = async () => readCard((await cardApi.newGetCardInfo()).data ?? {})

/**
 * Gives the first problem, or undefined if the module can be saved. Text made of spaces counts as
 * missing.
 */
export function moduleProblem({ modeTitle, modeType, list, content }: AiCardModule) {
  if (!modeTitle?.trim()) return '请输入模块名称'
  if (modeType !== 'article' && !list.length) return '请添加素材'
  if (modeType === 'article' && !content?.trim()) return '请输入内容'
}

/**
 * Builds a new array and leaves `attach` untouched. Editing index 1 of [a, b, c] gives [a, module,
 * c]; for 'add' the index is ignored.
 */
export const withModule = ({ attach, type, activeIndex }: ModuleParams, module: AiCardModule) =>
  type === 'add' ? [...attach, module] : attach.map((other, at) => (at === activeIndex ? module : other))
