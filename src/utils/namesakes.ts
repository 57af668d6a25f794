import { customerPhoneText } from './customerText'

export interface NamedPerson {
  userId: unknown
  userName: string
  teamName?: string | null
  phone?: string | null
}

/**
 * What tells people of the same name apart, by user id: their team, or their phone number where the team doesn't. The
 * others have no entry.
 */
export function namesakeNotes(people: readonly NamedPerson[]): Map<string, string> {
  const byName = new Map<string, Map<string, NamedPerson>>()
  for (const person of people) {
    const namesakes = byName.get(person.userName) ?? new Map<string, NamedPerson>()
    byName.set(person.userName, namesakes.set(String(person.userId), person))
  }
  const notes = new Map<string, string>()
  for (const namesakes of byName.values()) {
    const teams = [...namesakes.values()].map(({ teamName }) => teamName || '')
    if (teams.length < 2) continue
    for (const [id, { teamName, phone }] of namesakes) {
      const isAlone = teams.filter(team => team === teamName).length === 1
      notes.set(id, (isAlone && teamName) || customerPhoneText(phone) || teamName || '')
    }
  }
  return notes
}
