/** The material lists of one sending: files by origin, each with its tick. */
import { listOf } from '@/qv-base/http/dataOf'
import { deepClone } from '@/utils/deepClone'
import { firstText } from '@/utils/looseFields'
import type { CardFile, SendFileGroup } from '../selfCard/cardApi'
import {
  entryKey,
  fileKey,
  isLink,
  isOtherKind,
  isServerId,
  linkBizType,
  linkEntry,
} from '../selfCard/materials/cardFiles'

export interface MaterialItem extends CardFile {
  /** The row that ties the file to the card's send configuration. */
  relationId?: CardFile['id']
  fromSendConfig?: boolean
  selected: boolean
}
export interface MaterialSection {
  /** The `sourceCode` of the service's group. */
  id: string
  title: string
  bizType: number
  expanded: boolean
  items: MaterialItem[]
}

/** A file goes to the first section that matches; the project knowledge base takes the rest. */
const origins = [
  { id: 'local', bizType: 1, title: '本地文件' },
  { id: 'wechat', bizType: 3, title: '微信聊天文件' },
  { id: 'personal-knowledge-base', bizType: 4, title: '个人知识库' },
  { id: 'web-link', bizType: linkBizType, title: '网页链接' },
  { id: 'knowledge-base', bizType: 2, title: '项目知识库' },
]
const originOf = (file: CardFile) =>
  origins.find(({ bizType, title }) => bizType === file.bizType || title === file.source) ?? origins.at(-1)!

const sectionsWith = (itemsOf: (origin: (typeof origins)[number]) => MaterialItem[]): MaterialSection[] =>
  origins.map(origin => ({ ...origin, expanded: true, items: itemsOf(origin) }))
export const emptySections = () => sectionsWith(() => [])
export const itemsOf = (sections: MaterialSection[]) => sections.flatMap(section => section.items)
export const tickedOf = (sections: MaterialSection[]) => itemsOf(sections).filter(item => item.selected)
const twinIn = (items: MaterialItem[], file: CardFile) =>
  fileKey(file) ? items.find(item => entryKey(item) === entryKey(file)) : undefined

const sectionIdOf = ({ sourceCode, sourceName }: SendFileGroup) =>
  origins.find(({ id, title }) => id === sourceCode || title === sourceName)?.id

/** The service's groups as sections, and the number of files whose kind the list doesn't take. */
export function buildSections(fileGroups: SendFileGroup[] | null | undefined, groups: readonly string[]) {
  let dropped = 0
  const sections = sectionsWith(({ id, bizType }) => {
    const files = listOf(fileGroups)
      .filter(group => sectionIdOf(group) === id)
      .flatMap(group => listOf(group.files))
    const items = files.map(({ Id, id: rowId, ...file }): MaterialItem => ({
      ...file,
      ...(bizType === linkBizType
        ? linkEntry(file)
        : { fileName: firstText(file, 'fileName', 'name', 'pageTitle', 'title') }),
      bizType,
      fileSize: file.fileSize ?? file.size ?? 0,
      relationId: Id ?? rowId,
      fromSendConfig: true,
      selected: false,
    }))
    const passing = items.filter(item => !isOtherKind(item, groups))
    dropped += items.length - passing.length
    return passing
      .filter(item => (twinIn(passing, item) ?? item) === item)
      .sort((a, b) => (Number(a.sortNo) || 0) - (Number(b.sortNo) || 0))
  })
  return { sections, dropped }
}

/** The service's values win, the ticks and folds on screen stay, and items known only here come last. */
export const mergeSections = (local: MaterialSection[], remote: MaterialSection[]): MaterialSection[] =>
  remote.map(section => {
    const own = local.find(({ id }) => id === section.id)
    const items = section.items.map(item => {
      const twin = twinIn(own?.items ?? [], item)
      return { ...twin, ...item, selected: twin?.selected ?? item.selected }
    })
    const onlyLocal = (own?.items ?? []).filter(item => !twinIn(items, item))
    return { ...section, expanded: own?.expanded ?? true, items: [...items, ...onlyLocal] }
  })

/** A picker's whole file list as sections; files that were there keep their ticks. */
export const takeFiles = (sections: MaterialSection[], files: CardFile[]) =>
  sectionsWith(origin => {
    const before = sections.find(({ id }) => id === origin.id)?.items ?? []
    return files
      .filter(file => originOf(file) === origin)
      .map(file => ({ selected: false, ...twinIn(before, file), ...file, bizType: origin.bizType }))
  })

export const withAllTicked = (sections: MaterialSection[], selected: boolean): MaterialSection[] =>
  deepClone(sections).map(section => ({
    ...section,
    items: section.items.map(item => ({ ...item, selected })),
  }))

/** Each item once; of two equal ones that with a relation id counts. */
export function sendEntries(items: MaterialItem[]): CardFile[] {
  const entries = new Map<string, CardFile>()
  for (const item of items.filter(fileKey)) {
    const { bizType, fileId, fromSendConfig, relationId } = item
    const entry = isLink(item)
      ? linkEntry(item)
      : { bizType, fileId, ...(fromSendConfig && isServerId(relationId) && { id: relationId }) }
    const key = `${bizType}/${fileKey(item)}`
    if (!entries.has(key) || (entry.id && !entries.get(key)!.id)) entries.set(key, entry)
  }
  return [...entries.values()]
}

/** All files of both lists, ticked or not, as the card remembers them for the next sending. */
export const combinedEntries = (project: MaterialSection[], ai: MaterialSection[]) =>
  [project, ai].flatMap((sections, index) =>
    sendEntries(itemsOf(sections)).map(({ id: _, ...entry }) => ({ ...entry, businessType: index + 1 })),
  )

export const removedText = (count: number) => (count > 1 ? `已移除${count}个不支持文件` : '已移除不支持文件')
