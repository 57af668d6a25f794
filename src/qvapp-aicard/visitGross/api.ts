/** The badge figures by team, and the rows behind them. */
import type { PagedList } from '@/api/customer/records'
import { POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface Figure {
  count?: number
  /** Change against the previous period, in percent. */
  ringRate?: number
}
export interface TeamStat extends Figure {
  teamId?: string
  teamName?: string
}
/**
 * `subFigures` splits the count by type; it may be null as well as absent.
 */
export interface UserStat extends Figure {
  userId?: string
  userName?: string
  avatar?: { url?: string } | null
  subFigures?: { type: number; name?: string; count?: number }[] | null
}

/**
 * The path carries its action after a colon, so `team:stat` is requested as `/board/team:stat`.
 */
const board = <T>(path: string, params: object) =>
  POST<T>({ url: `${servicePrefixes.DEFAULT}/board/${path}`, params })

export const getTeamStats = (params: object) => board<TeamStat[]>('team:stat', params)
export const getUserStats = (params: object) =>
  board<{ teamId?: string; userdataList?: UserStat[] | null }>('user:stat', params)
/**
 * The list name becomes part of the path: `customer/record` asks for
 * `/board/customer/record:page`. The caller picks the row type T to suit it.
 */
export const getBoardPage = <T>(list: 'visit' | 'customer/record' | 'audio', params: object) =>
  board<PagedList<T>>(`${list}:page`, params)
