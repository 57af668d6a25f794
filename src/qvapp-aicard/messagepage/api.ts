/*
 * Loads one model approval and sends the decision on it, both addressed by the approval's id.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface ModelApproval {
  approvalSourceUser?: { id?: string; name?: string; avatar?: { url?: string } } | null
  modelCategory?: number
  estateName?: string
  modelName?: string
  createTime?: string
  operateContents?: { operateContent?: string }[] | null
  /** 1 and 4 waiting, 2 confirmed, 3 rejected. */
  status?: number
}

const base = `${servicePrefixes.DEFAULT}/app/model/approval`

export const getModelApprovalDetail = (id: string) =>
  GET<ModelApproval>({ url: `${base}/detail`, params: { id } })

/**
 * The decision is the last segment of the URL, so its two allowed words must stay equal to the
 * endpoint names.
 */
export const decideModelApproval = (id: string, decision: 'agree' | 'reject') =>
  POST({ url: `${base}/${decision}`, params: { id } })
