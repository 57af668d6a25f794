/*
 * Turns the registry's answer into skills with plain text fields, all or nothing: a single
 * unusable entry rejects the whole list.
 */
import { firstText } from '@/utils/looseFields'

export interface ClawSkill {
  id: string
  name: string
  description: string
  ownerType: string
}

/** Throws unless every entry has an id and a name. */
export function readSkillRegistry(records: unknown): ClawSkill[] {
  if (!Array.isArray(records)) throw new Error('skill registry is not a list')
  return records.map(record => {
    const id = firstText(record, 'id')
    // The lookup names `alias` ahead of `name`, just as `altDescription` goes ahead of
    // `description` below.
    const name = firstText(record, 'alias', 'name')
    if (!id || !name) throw new Error('skill without id or name')
    return {
      id,
      name,
      description: firstText(record, 'altDescription', 'description'),
      ownerType: firstText(record, 'ownerType'),
    }
  })
}
