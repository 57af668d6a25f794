/*
 * Reads a visit approval and sends the decision on it. Both requests are GETs with the approval's
 * id as a parameter; the decision itself, `ok` or `no`, is the last part of the path.
 */
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface VisitApproval {
  /** The user who asked. */
  approvedId?: string
  approvedName?: string
  approvedAvatar?: { url?: string } | null
  cusName?: string
  cusPhone?: string
  saleNames?: string
  visitTime?: string
  estateName?: string
  reason?: string
  /** 10 approved, 20 rejected. */
  approvesState?: number
  /** Already decided. */
  btnDisabled?: boolean
}

/**
 * Reading again after a decision shows whether it was taken, through `approvesState` and
 * `btnDisabled`.
 */
export const getApprovalInfo = (approvalId: string) =>
  GET<VisitApproval>({ url: `${servicePrefixes.DEFAULT}/approval/approval-info`, params: { approvalId } })

/** The page shows a failure itself. */
export const decideApproval = (approvalId: string, decision: 'ok' | 'no') =>
  GET({
    url: `${servicePrefixes.DEFAULT}/approval/${decision}`,
    params: { approvalId },
    isChange: true,
    isShowToast: 'none',
  })
