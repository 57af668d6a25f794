/** The recording campaign, as far as the first page after a login asks for it. */
import { persistPrefix } from '@/constants/storage'
import { storage } from '@/platform/storage'
import { GET } from '../http'
import { servicePrefixes } from '../servicePrefixes'

export interface CampaignDetail {
  /** 1 running, 0 ended. */
  status: number
  startTime: string
  endTime: string
  /** JSON text of the prize pictures and rules. */
  config?: string
}

/** Survives signing out: the splash shows once. */
const splashSeenKey = `${persistPrefix}CAMPAIGN_SPLASH`

export const isSplashSeen = () => storage.get(splashSeenKey) === true
export const setSplashSeen = () => storage.set(splashSeenKey, true)

export const getCampaignDetail = () =>
  GET<CampaignDetail>({
    url: `${servicePrefixes.DEFAULT}/audio-motivate/detail`,
    isShowToast: 'none',
    timeout: 3000,
  })
