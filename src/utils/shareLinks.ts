/** Where shared links begin; callers append the query. */
import { BaseUrlOem } from '@/config/baseUrl'

/** Append "token=...&hasAll=...", then optionally "&shareSummaryId=...". */
export const voiceOutsideShareUrl = `${BaseUrlOem.share}pages/voice-detail/index?type=outside&`
/** Append "?token=...&summaryId=...". */
export const summaryShareUrl = `${BaseUrlOem.share}qvapp-aicard/summary-share/index`
/** Append "reportId=...". */
export const weeklyReportShareUrl = `${BaseUrlOem.share}qvapp-aicard/weeklyReport/index?type=outside&`
/** Append "&id=...&tags=...&userId=...". */
export const rhetoricShareUrl = `${BaseUrlOem.share}qvapp-aicard/marketing/details?type=outside`
/** Of a customer; the server appends the token. */
export const customerShareUrl = `${BaseUrlOem.share}qvapp-customer/share-detail/index`
/** Append "token=...". */
export const shareVoiceUrlPrefix = `${BaseUrlOem.share}qvapp-aicard/resouce/share-voice?type=outside&`
