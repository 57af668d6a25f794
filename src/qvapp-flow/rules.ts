/*
 * Holds the rules of the visitor flow pages as plain functions: which fields have inspection
 * cameras, how the address of the video page is put together, and as what a user may enter visits.
 * They keep no state, and the camera and role rules accept null or undefined input.
 */
import type { FlowField, ProjectRoles } from '@/api/flow'
import { listOf } from '@/qv-base/http/dataOf'
import { buildQuery } from '@/utils/query'

/** The fields that have inspection cameras, each with those cameras. */
export const inspectionFields = (fields: FlowField[] | null | undefined) =>
  listOf(fields)
    .map(({ fieldId, fieldName, deviceList }) => ({
      fieldId,
      fieldName,
      relevanceVos: listOf(deviceList)
        .flatMap(device => listOf(device.relevanceVos))
        .filter(point => point.devicePurpose?.includes('INSPECTION')),
    }))
    .filter(field => field.relevanceVos.length)

export function videoPath(query: Record<string, string>, token: string) {
  // Takes just these keys; a `type` or token in the query is ignored, and an absent value is sent
  // as ''.
  const { fieldId = '', deviceId = '', startTime = '', endTime = '', title = '' } = query
  const values = { fieldId, deviceId, startTime, endTime, type: 'flowH5', voraneapp_token: token, title }
  return `/web-flow-h5/?${buildQuery(values)}`
}

const administrators = ['supperAdmin', 'weakAdmin', 'salerAdmin', 'market']

/** 0 for an administrator, 1 for a consultant; anybody else may not enter visits. */
export function operatorType(roles: ProjectRoles | null | undefined) {
  // The project role must stay first, because the consultant check below reads `codes[0]`.
  const codes = [roles?.estateRole?.roleCode, roles?.tenantRole?.roleCode]
  // Comes before the consultant check, so a project consultant who is an administrator of the
  // tenant gets 0.
  if (codes.some(code => administrators.includes(code ?? ''))) return 0
  // Compare the result with undefined and not by truth: 0 is a valid answer.
  return codes[0] === 'consultant' ? 1 : undefined
}
