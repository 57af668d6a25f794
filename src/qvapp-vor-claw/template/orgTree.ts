/*
 * Builds the tree of organisations and projects for choosing who sees a template, and turns the
 * ticks into the selection that is kept. `buildOrgTree` replays a stored choice, the toggles
 * change the nodes in place, and `orgSelection` reads them out. Throughout, an organisation's
 * `checkStatus` has to agree with those of its projects, so change it through these functions.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { isFoundBy } from '@/utils/highlight'
import { firstText } from '@/utils/looseFields'
import type { ManagedOrg } from './api'

export interface ClawOrgNode {
  id: string
  name: string
  /** 1 organisation, 3 project. */
  type: 1 | 3
  parentId: string | null
}
export interface StoredOrgChoice {
  regions?: { id: unknown }[] | null
  projects?: { id: unknown }[] | null
}

type CheckStatus = 'all' | 'none' | 'part'
export interface OrgProject {
  id: string
  name: string
  checkStatus: CheckStatus
}
export interface Org extends OrgProject {
  expanded: boolean
  projects: OrgProject[]
}

function checkAll(org: Org, status: CheckStatus) {
  for (const node of [org, ...org.projects]) node.checkStatus = status
}

/**
 * With one of two projects ticked the organisation becomes 'part', with both 'all'. Zero is tested
 * first, because without projects 0 === 0 would otherwise give 'all'.
 */
function followProjects(org: Org) {
  const chosen = org.projects.filter(({ checkStatus }) => checkStatus === 'all').length
  org.checkStatus = !chosen ? 'none' : chosen === org.projects.length ? 'all' : 'part'
}

export function buildOrgTree(records: ManagedOrg[], stored?: StoredOrgChoice | null): Org[] {
  // Stored ids may be numbers while those of the tree are text, so 2 has to match '2'.
  const isAmong = (nodes: StoredOrgChoice['regions'], id: string) =>
    nodes?.some(node => String(node.id) === id)
  return records.map(record => {
    const projects = listOf(record.estates).map((estate): OrgProject => {
      const id = firstText(estate, 'estateId')
      return {
        id,
        name: firstText(estate, 'estateName'),
        checkStatus: isAmong(stored?.projects, id) ? 'all' : 'none',
      }
    })
    const org: Org = {
      id: firstText(record, 'tenantId'),
      name: firstText(record, 'tenantName'),
      expanded: true,
      checkStatus: 'none',
      projects,
    }
    // A stored organisation ticks its present projects, even those the stored choice doesn't name.
    // One without projects stays 'none'.
    if (projects.length && isAmong(stored?.regions, org.id)) checkAll(org, 'all')
    else followProjects(org)
    return org
  })
}

/** Returns false for an organisation without projects: only projects can see a template. */
export function toggleOrg(org: Org) {
  if (!org.projects.length) return false
  // A partly ticked organisation becomes fully ticked first; a second toggle clears it.
  checkAll(org, org.checkStatus === 'all' ? 'none' : 'all')
  return true
}
export const clearOrgs = (tree: Org[]) => tree.forEach(org => checkAll(org, 'none'))

export function toggleProject(org: Org, project: OrgProject) {
  project.checkStatus = project.checkStatus === 'all' ? 'none' : 'all'
  followProjects(org)
}

/** The organisations to show, each with the projects to show below it. */
export function searchOrgs(tree: Org[], searchText: string) {
  // An organisation whose own name matches keeps its whole project list; otherwise it stays only
  // for the projects that match. The results hold the tree's own nodes, so a toggle on them
  // changes the tree, and `toggleOrg` also reaches projects that the search hides.
  const matches = ({ name }: OrgProject) => isFoundBy(searchText, name)
  return tree
    .map(org => ({ org, projects: matches(org) ? org.projects : org.projects.filter(matches) }))
    .filter(({ org, projects }) => matches(org) || projects.length)
}

export const joinNames = (nodes: ClawOrgNode[]) =>
  nodes
    .map(({ name }) => name)
    .filter(Boolean)
    .join('、')

export function orgSelection(tree: Org[]) {
  const chosen = <T extends OrgProject>(nodes: T[]) =>
    nodes.filter(({ checkStatus }) => checkStatus === 'all')
  // A partly ticked organisation is left out here, though its ticked projects are listed below.
  // With one of two projects ticked, `tenantId` is therefore '' while `estateId` is set.
  const regions = chosen(tree).map(({ id, name }): ClawOrgNode => ({ id, name, type: 1, parentId: null }))
  const projects = tree.flatMap(org =>
    chosen(org.projects).map(({ id, name }): ClawOrgNode => ({ id, name, type: 3, parentId: org.id })),
  )
  return {
    selectedOrgs: { regions, projects },
    endOrg: projects,
    tenantId: regions[0]?.id ?? '',
    tenantName: regions[0]?.name ?? '',
    estateId: projects[0]?.id ?? '',
    estateName: joinNames(projects),
  }
}

export type ClawOrgSelection = ReturnType<typeof orgSelection>
