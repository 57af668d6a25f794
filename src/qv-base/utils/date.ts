/** `hlv.date`. */
export { fromDate } from '@/utils/date'
export { convertMinutesToHoursAndMinutes, durationFormData, msFormMin } from '@/utils/duration'
