/*
 * Sets up the data board's requests and the labelled figures of its AI card. Requests go to two
 * services but share one way of failing, and each metric ties a label to the key of its number.
 */
import { vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'

const { dop, statistics } = vrzServicePrefixes
/**
 * Requests made through this helper share the setting, so callers can't rely on a `catch` to
 * notice a failed answer.
 */
const post = (url: string) => vrzEndpoint('POST', url, { isReject: false })

/** The data board's figures. Every request resolves on failure too: test its `code`. */
export const dataBoardApi = {
  getOverview: post(`${dop}/vorane/statistics/overview`),
  getOverviewChart: post(`${dop}/vorane/statistics/chart`),
  getOverviewDetail: post(`${dop}/vorane/statistics/detail`),
  getOverviewTimeline: post(`${statistics}/cdp/v1/daily`),
  getPanelData: post(`${statistics}/cdp/v1/data`),
  visitorsRank: post(`${statistics}/cdp/v1/customer/visitors/rank`),
}

/**
 * `as const` keeps each key as a literal type, so code that reads figures by these keys can be
 * checked against them.
 */
export const aiCardOverviewMetrics = [
  { name: '总访问量', key: 'visitPv' },
  { name: '总访问人数', key: 'totalVisitors' },
  { name: '总分享量', key: 'sharePv' },
  { name: '总分享人数', key: 'totalSharers' },
] as const

export const aiCardContentMetrics = [
  { name: '视频', key: 'videoPv' },
  { name: '相册', key: 'photoPv' },
  { name: '文章', key: 'articlePv' },
  { name: '微沙盘', key: 'vrPv' },
  // The server spells it this way.
  { name: '服务项目', key: 'onlinSalerPv' },
] as const
