/** The passenger-flow service: a project's cameras, and the credentials of its web pages. */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface FlowPoint {
  deviceId: string
  deviceName: string
  devicePurpose: string[] | null
  coverImg?: string | null
  startTime?: string | null
  endTime?: string | null
}

export interface FlowField {
  fieldId: string
  fieldName: string
  deviceList: { relevanceVos: FlowPoint[] | null }[] | null
}

export type ProjectRoles = Partial<Record<'estateRole' | 'tenantRole', { roleCode?: string } | null>>

export const getFlowAlgorithmInfo = (estateId: string) =>
  GET<FlowField[]>({
    url: `${servicePrefixes.FLOW}/passenger-flow/project/v1/find:algorithmInfo/${encodeURIComponent(estateId)}`,
  })

export const getTripartiteInsideToken = (params: { projectId: string }) =>
  POST<{ accessToken: string }>({
    url: `${servicePrefixes.NEOPEN}/authentication/v1/tripartite/inside`,
    params,
  })

/** Unlike `getEstateRole` this stores nothing: the project need not be the current one. */
export const getProjectRoles = (params: { estateId: string }) =>
  GET<ProjectRoles>({ url: '/saas/v2/user/estate/info', params })
