import type { CustomerTag, CustomerTagGroup } from './api/records'

type Groups = readonly CustomerTagGroup[] | null | undefined

/** The tags of all groups in order, as requests take them: a tag without a source counts as set by hand. */
export const flattenTags = (groups: Groups): CustomerTag[] =>
  (groups ?? [])
    .flatMap(group => group?.childrenTags ?? [])
    .filter(Boolean)
    .map(tag => ({ ...tag, tagSource: tag.tagSource ?? 0 }))

const mapTags = (groups: Groups, change: (tags: CustomerTag[]) => CustomerTag[]) =>
  (groups ?? [])
    .filter(Boolean)
    .map(group => ({ ...group, childrenTags: change((group.childrenTags ?? []).filter(Boolean)) }))

/**
 * A copy of the tree in which the chosen tags are marked and carry their source. Chosen tags that the tree lacks follow
 * in groups of their own, as saving the choice would remove them otherwise.
 */
export function annotateTagTree(chosen: Groups, tree: Groups): CustomerTagGroup[] {
  const sources = new Map(flattenTags(chosen).map(tag => [String(tag.tagId), tag.tagSource]))
  const offered = new Set(flattenTags(tree).map(tag => String(tag.tagId)))
  const others = mapTags(chosen, tags => tags.filter(tag => tag.tagName && !offered.has(String(tag.tagId))))
  const groups = [...(tree ?? []), ...others.filter(group => group.childrenTags.length)]
  return mapTags(groups, tags =>
    tags.map(tag => {
      const tagSource = sources.get(String(tag.tagId))
      return tagSource === undefined ? { ...tag } : { ...tag, tagSource, isSelect: true }
    }),
  )
}

/** The groups with the further tags that they lack. */
export function addTags(groups: CustomerTagGroup[], further: Groups): CustomerTagGroup[] {
  const ids = new Set(flattenTags(groups).map(tag => String(tag.tagId)))
  const added = mapTags(further, tags => tags.filter(tag => !ids.has(String(tag.tagId))))
  return [...groups, ...added.filter(group => group.childrenTags.length)]
}

/** Copies of the groups, reduced to the tags with these ids. Groups without any are dropped. */
export function pickTags(tree: Groups, ids: readonly string[]): CustomerTagGroup[] {
  const wanted = new Set(ids.map(String))
  return mapTags(tree, tags =>
    tags.filter(tag => wanted.has(String(tag.tagId))).map(tag => ({ ...tag })),
  ).filter(group => group.childrenTags.length)
}
