/** The recording campaign: who keeps recording wins a prize. */
import { persistPrefix } from '@/constants/storage'
import { storage } from '@/platform/storage'
import { GET, POST, type HttpRequestOptions } from '../http'
import { servicePrefixes } from '../servicePrefixes'

export interface CampaignDetail {
  /** 1 running, 0 ended. */
  status: number
  startTime: string
  endTime: string
  /** JSON text: {prize: {urls}, rule: {content}}. */
  config?: string
}

export interface CampaignDay {
  date: string
  today?: boolean
  /** The goal was met that day. */
  achieve?: boolean
}

export interface CampaignProgress {
  status?: 'notparticipating' | 'ongoing' | 'achieved'
  details?: CampaignDay[]
  achieveDays: number
  needAchieveTotalDays: number
  /** Chosen at sign-up. */
  prePrizeId: number
  /** A claim is on record. */
  prizeCollection?: boolean
}

export interface CampaignPrize {
  id: number
  name: string
  url: string
  /** The page's own mark of the chosen one. */
  isSeleted?: boolean
}

export interface PrizeCollection {
  /** 0 when nothing was claimed. */
  prizeId: number
  name?: string
  phone?: string
  address?: string
  prizeName?: string
  prizeUrl?: string
}

export interface CampaignRank {
  achieveCount: number
  totalCount: number
  rankList: { userId: string; name: string; avatar?: string; achieveDays: number }[]
}

/** Survives signing out: the splash shows once. */
const splashSeenKey = `${persistPrefix}CAMPAIGN_SPLASH`

export const isSplashSeen = () => storage.get(splashSeenKey) === true
export const setSplashSeen = () => storage.setSoon(splashSeenKey, () => true)

const path = `${servicePrefixes.DEFAULT}/audio-motivate`

export const getCampaignDetail = (options: HttpRequestOptions = {}) =>
  GET<CampaignDetail>({ url: `${path}/detail`, ...options })
export const getCampaignQualification = () =>
  GET<{ enable: boolean; message?: string }>({ url: `${path}/enable` })
export const getCampaignProgress = () => POST<CampaignProgress>({ url: `${path}/user-progress` })
export const getPrizeCollection = () =>
  GET<PrizeCollection | undefined>({ url: `${path}/prize-collection/detail` })
export const getCampaignRank = () => GET<CampaignRank>({ url: `${path}/rank` })
export const getCampaignPrizes = () => GET<CampaignPrize[]>({ url: `${path}/prize/list` })
export const signUpForCampaign = (prePrizeId: number) =>
  POST({ url: `${path}/sign-up?prePrizeId=${prePrizeId}`, params: { prePrizeId } })
export const claimPrize = (params: Pick<PrizeCollection, 'prizeId' | 'name' | 'phone' | 'address'>) =>
  POST<{ hasCollect: boolean; message?: string }>({ url: `${path}/prize-collection`, params })
