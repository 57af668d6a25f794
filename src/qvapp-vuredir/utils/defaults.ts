/** What the pages fall back on when nothing usable is stored. */
import { getEstateTree, type OrgNode } from '@/api/vureDir'
import { dataOf } from '@/qv-base/http/dataOf'
import { wholeDays } from '@/qvapp-quantum/utils/condition'
import { dateText } from '@/qvapp-quantum/utils/period'
import type { OrgSelection, TimeSelection } from '@/services/vureDirStorage'
import {
  applyReplaySelection,
  collectOrgNodesByType,
  flattenOrgTree,
  handleOrgData,
  PROJECT,
} from './orgTree'

export const defaultTimeSelection = (): TimeSelection => ({
  pdate: wholeDays([dateText(), dateText()]),
  ptabIndex: '0',
})

/** Thrown instead of sending a request without projects, which the server would answer for all of them. */
export const noProjects = { code: '403', msg: '暂无可查看的项目' }

export function defaultOrgSelection(root?: OrgNode | null): OrgSelection {
  const [regions, cities, projects] = [1, 2, PROJECT].map(type => collectOrgNodesByType(root, type))
  return {
    selectedOrgs: {},
    topOrg: regions.length ? regions : cities.length ? cities : projects,
    endOrg: projects,
    topOrgName: '全部项目',
    endOrgName: '',
  }
}

/** Rejects when the tree can't be loaded, so that an empty choice is never stored for a failure. */
export const loadDefaultOrgSelection = async () => defaultOrgSelection(dataOf(await getEstateTree()))

/** A stored choice in today's tree: a chosen branch also holds the projects that have opened since. */
export function currentSelection(roots: OrgNode[], { selectedOrgs }: Partial<OrgSelection>): OrgSelection {
  const states = applyReplaySelection(roots, selectedOrgs)
  const selection = handleOrgData(flattenOrgTree(roots).filter(node => states.get(node) === 'all'))
  // A detail page's default names no nodes. Of another choice nothing may be left.
  return selection.endOrg.length ? selection : defaultOrgSelection(roots[0])
}
