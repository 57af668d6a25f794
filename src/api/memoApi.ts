/** One memo per customer, with a reminder that the server pushes. */
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { VorId } from './customerApi'

const prefix = servicePrefixes.CUSTOMER

export interface Memo {
  /** Empty before the first save. */
  id?: string
  vorId?: VorId
  memo?: string
  /** "YYYY-MM-DD HH:mm:ss"; empty: no reminder. */
  reminderTime?: string
  /** 1: done. */
  done?: number
  /** 1: the reminder has been pushed. */
  push?: number
  updateTime?: string
}

/** An empty `reminderTime` takes the reminder away, so empty fields are sent too. */
export const saveMemo = (params: Memo) =>
  servicePost<Memo>({ prefix, url: '/memo', params, isFormatParams: false })

/** Afterwards the caller sends the event "memoDone". */
export const doneMemo = ({ id }: { id: string }) =>
  serviceGet({ prefix, url: `/memo/done/${encodeURIComponent(id)}`, params: { id }, isChange: true })

export const getMemoDetail = ({ vorId }: { vorId: VorId }, options?: { isShowToast: 'none' }) =>
  serviceGet<Memo>({
    prefix,
    url: `/memo/detail/${encodeURIComponent(vorId)}`,
    params: { vorId },
    ...options,
  })

export const memoApi = { saveMemo, doneMemo, getMemoDetail }
