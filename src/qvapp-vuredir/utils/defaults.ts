/** What the pages fall back on when nothing usable is stored. */
import { getEstateTree } from '@/api/vureDir'
import { dataOf } from '@/qv-base/http/dataOf'
import { wholeDays } from '@/qvapp-quantum/utils/condition'
import { dateText } from '@/qvapp-quantum/utils/period'
import type { OrgSelection, TimeSelection } from '@/services/vureDirStorage'
import { collectOrgNodesByType, PROJECT } from './orgTree'

export const defaultTimeSelection = (): TimeSelection => ({
  pdate: wholeDays([dateText(), dateText()]),
  ptabIndex: '0',
})

/** Thrown instead of sending a request without projects, which the server would answer for all of them. */
export const noProjects = { code: '403', msg: '暂无可查看的项目' }

/** Rejects when the tree can't be loaded, so that an empty choice is never stored for a failure. */
export async function loadDefaultOrgSelection(): Promise<OrgSelection> {
  const root = dataOf(await getEstateTree())
  const [regions, cities, projects] = [1, 2, PROJECT].map(type => collectOrgNodesByType(root, type))
  return {
    selectedOrgs: {},
    topOrg: regions.length ? regions : cities.length ? cities : projects,
    endOrg: projects,
    topOrgName: '全部项目',
    endOrgName: '',
  }
}
