/** Who the user is in the current project. */
import { getRoleInfoSync, type RoleInfo } from './store'

const managers = [
  'supperAdmin',
  'weakAdmin',
  'tenantAdmin',
  'projectAdmin',
  'projectLevelAdmin',
  'salerAdmin',
]

/** The project's role counts; the tenant's only without one. */
const codeOf = ({ estateRole, tenantRole }: RoleInfo) => estateRole?.roleCode || tenantRole?.roleCode || ''

export const isManagerRole = (roles: RoleInfo = getRoleInfoSync()) => managers.includes(codeOf(roles))
export const isConsultantRole = () => codeOf(getRoleInfoSync()) === 'consultant'
export const isSalesUser = isConsultantRole
