/** The project and the team that the statistics are read for. */
import { storage } from '@/platform/storage'
import { firstText, type LooseRecord, recordOf, textOf } from '@/utils/looseFields'
import { getSessionUser } from '@/vorenza/qv-base/utils/gutils'

/**
 * Projects in this form come from `estateFrom`, which turns each field into text, so ids compare
 * with `===`.
 */
export interface StatEstate {
  estateId: string
  estateName: string
  opId: string
}
export interface StatTeam {
  teamId: string
  teamName: string
}

export const estateFrom = (record?: LooseRecord | null): StatEstate => ({
  estateId: textOf(record?.estateId),
  estateName: textOf(record?.estateName),
  opId: textOf(record?.opId),
})
export const teamFrom = (record?: LooseRecord | null): StatTeam => ({
  teamId: textOf(record?.teamId),
  teamName: textOf(record?.teamName),
})

/**
 * `opId` is left out, so two records of one project that differ only in it are equal, while a
 * changed name makes them differ.
 */
export const sameEstate = (a: StatEstate, b: StatEstate) =>
  a.estateId === b.estateId && a.estateName === b.estateName

/** These users choose their project on the statistics page, and get no customer details. */
export const isEstateSwitchUser = (user: LooseRecord = getSessionUser()) => user.currentRoleType === 'other'

const storageKey = 'NEW_STATISTICAL_SELECTED_ESTATE'

/**
 * The role is part of the key, so one user keeps a separate project for each role.
 */
export const statUserKey = (user: LooseRecord = getSessionUser()) =>
  [
    firstText(user, 'userId', 'id', 'uid'),
    firstText(user, 'currentRoleId', 'roleId'),
    firstText(user, 'currentRoleCode', 'roleCode'),
  ].join('|')

export function readStoredEstate(user?: LooseRecord): StatEstate | undefined {
  // The optional chaining below covers a user and role with nothing stored yet. An entry without
  // an `estateId` counts as nothing stored.
  const entry = recordOf(storage.get(storageKey))[statUserKey(user)]
  return entry?.estateId ? estateFrom(entry) : undefined
}

export function storeEstate(estate: StatEstate, user?: LooseRecord) {
  // The stored record is spread first, so the projects of other users and roles stay and one entry
  // is replaced.
  storage.set(storageKey, { ...recordOf(storage.get(storageKey)), [statUserKey(user)]: estateFrom(estate) })
}

let estateListCache: StatEstate[] = []

export function cacheEstateList(list: StatEstate[]) {
  estateListCache = list
}

/**
 * The empty text for an unlisted project lets `buildStatRequestParams` go on to the session's
 * `opId`.
 */
export const opIdForEstate = (estateId: string) =>
  estateListCache.find(one => one.estateId === estateId)?.opId ?? ''

let published: { teamId: string; estateId: string; userKey: string } | undefined

export function publishStatTeam(teamId: string, estateId: string) {
  // The user key is taken now, so a later change of user or role makes `publishedTeamId` return
  // ''. The id becomes text because the comparison there is strict: 7 would not match '7'.
  published = { teamId, estateId: textOf(estateId), userKey: statUserKey() }
}

export function clearStatTeam() {
  published = undefined
}

/** A team holds only for the user and the project that it was published for. */
export const publishedTeamId = (estateId: string) =>
  published?.estateId === estateId && published.userKey === statUserKey() ? published.teamId : ''
