/** The house inventory. Every request but `getEstateHouseUnit` rejects on failure. */
import { vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { Id } from '../util/api/records'
import { removeEmptyFields } from '../util/util'
import type {
  EstateBuild,
  HouseCell,
  HouseRecord,
  HouseTradeInfo,
  PushBuildGroup,
  StatusCount,
} from './houseRecords'

/**
 * `code` names the house kind and, like `estateId`, ends up as a path segment in `kindPath`.
 */
export type KindKey = { estateId: Id; code: string }
export type KindQuery = KindKey & Record<string, unknown>
type HouseKey = { estateId: Id; houseId: Id }

/**
 * The inventory paths start with `basic`; only `trade` builds on `vazavivCrm`.
 */
const { basic, vazavivCrm } = vrzServicePrefixes
// Kinds and ids may come from a route, and must stay within their path segment.
const segment = (value: Id) => encodeURIComponent(value).replace(/^\.+$/, '_')
const project = (version: string) => `${basic}/api/${version}/estate-project`
const estate = (estateId: Id, version: string) => `${project(version)}/${segment(estateId)}`
/**
 * Estate 5, code `KIND_OFFICE`, version `v2` and rest `house-page` give
 * `/api/v2/estate-project/5/kind/KIND_OFFICE/house-page` after the prefix. `rest` goes in
 * unencoded, so an id within it must pass through `segment` first, as in `getKindBuildUnits`.
 */
const kindPath = ({ estateId, code }: KindKey, version: string, rest: string) =>
  `${estate(estateId, version)}/kind/${segment(code)}/${rest}`
/**
 * This path needs no project, so a house id is enough for the requests built on it.
 */
const house = (houseId: Id, version: string) => `${project(version)}/house/${segment(houseId)}`
const trade = (estateId: Id, version: string) =>
  `${vazavivCrm}/crm/api/${version}/estate-project/${segment(estateId)}/house-trade`

/**
 * Decides what is sent besides the path: `path` sends an empty object, `all` sends the params
 * whole, repeating `estateId` and `code`, and `cleaned` puts them through `removeEmptyFields`
 * first.
 */
const senders = { path: () => ({}), all: (params: object) => params, cleaned: removeEmptyFields<object> }

/**
 * The first call fixes the endpoint while `houseApi` is being built; the second takes the params
 * of one request and may override the usual version. `T` is gone at run time and merely states the
 * expected shape, with null as part of it, so callers have to cope with an empty answer.
 */
const byKind =
  <T = unknown>(method: 'GET' | 'POST', usual: string, rest: string, sent: keyof typeof senders) =>
  (params: KindQuery, version = usual) =>
    vrzRequest<T | null>(kindPath(params, version, rest), method, senders[sent](params))

export const houseApi = {
  getEstateOwnKinds: (estateId: Id, version = 'v1') => vrzRequest(`${estate(estateId, version)}/own-kinds`),
  getEstateKinds: (estateId: Id, version = 'v2') => vrzRequest(`${estate(estateId, version)}/kinds`),
  // Here the version follows `/project` and there is no `/api`, so `estate` cannot build this
  // path.
  fetchEstateDealKindTree: (estateId: Id, version = 'v4') =>
    vrzRequest(`${basic}/project/${version}/${segment(estateId)}/build-tree-all-kinds`),

  getKindStage: byKind('GET', 'v1', 'stage', 'path'),
  getKindPushedStage: byKind('GET', 'v1', 'pushed-stage', 'path'),
  getKindPartition: byKind('GET', 'v1', 'partition', 'all'),
  getKindPushedPartition: byKind('GET', 'v1', 'pushed-partition', 'all'),
  getKindPushedBuilds: byKind<PushBuildGroup[]>('GET', 'v2', 'builds', 'all'),
  getKindBuildList: byKind('GET', 'v1', 'build/list', 'all'),
  getKindPushedBuildList: byKind('GET', 'v1', 'pushed-builds-list', 'all'),
  // `byKind` fixes `rest` up front, so a path that contains `buildId` has to be put together on
  // each call.
  getKindBuildUnits: (params: KindKey & { buildId: Id }, version = 'v1') =>
    vrzRequest(kindPath(params, version, `build/${segment(params.buildId)}/units`)),
  getKindHouseStatistics: byKind('GET', 'v1', 'house/statistics', 'all'),
  getKindPushedStatistics: byKind('GET', 'v1', 'house/pushed-statistics', 'all'),
  getKindBuilds: byKind('GET', 'v1', 'builds', 'cleaned'),
  getKindHouseChoose: byKind('GET', 'v1', 'house/choose', 'cleaned'),
  putKindBuildPush: byKind('POST', 'v2', 'build/push', 'all'),
  // Callers pass the kind as `kind`; it is renamed to the `code` that `kindPath` reads.
  getHouseStatistics: ({ estateId, kind }: { estateId: Id; kind: string }, version = 'v2') =>
    vrzRequest<StatusCount[] | null>(kindPath({ estateId, code: kind }, version, 'house-status-statistics')),

  getEstateStage: byKind<string[]>('GET', 'v2', 'estate-stage', 'path'),
  // The body holds `estateStage` alone, and a missing choice is sent as an empty list rather than
  // left out.
  getEstatePartition: (params: KindKey & { estateStage?: string[] }) =>
    vrzRequest<string[] | null>(kindPath(params, 'v2', 'estate-partition'), 'POST', {
      estateStage: params.estateStage ?? [],
    }),
  getEstateBuild: (params: KindKey & { estateStage?: string[]; buildPartition?: string[] }) =>
    vrzRequest<EstateBuild[] | null>(kindPath(params, 'v2', 'estate-build'), 'POST', {
      estateStage: params.estateStage ?? [],
      buildPartition: params.buildPartition ?? [],
    }),
  // The trailing `false` is passed by this request alone. A `catch` will not notice its failure,
  // so callers must look at the answer itself.
  getEstateHouseUnit: (params: KindQuery) =>
    vrzRequest<string[] | null>(kindPath(params, 'v2', 'house-unit'), 'POST', params, false),
  postKindCodeHouseList: byKind('POST', 'v2', 'house-list', 'cleaned'),
  postKindCodeHouseStatusList: byKind<StatusCount[]>('POST', 'v2', 'house-status-list', 'cleaned'),
  postKindCodeHousePage: byKind<{ total?: number | string; records?: HouseCell[] | null }>(
    'POST',
    'v2',
    'house-page',
    'cleaned',
  ),

  getHouseDetail: (houseId: Id, version = 'v1') => vrzRequest(house(houseId, version)),
  getHouseIdInfo: ({ estateId, houseId }: HouseKey, version = 'v2') =>
    vrzRequest<HouseRecord | null>(`${estate(estateId, version)}/house-info/${segment(houseId)}`),
  // The sale state is the last path segment, so asking with an outdated state addresses a
  // different resource.
  getHouseIdTradeInfo: ({ estateId, houseId, saleStatus }: HouseKey & { saleStatus: Id }, version = 'v2') =>
    vrzRequest<HouseTradeInfo | null>(
      `${trade(estateId, version)}/${segment(houseId)}/${segment(saleStatus)}`,
    ),
  getEstateSaleHouse: ({ estateId }: { estateId: Id }) =>
    vrzRequest<Id[] | null>(`${trade(estateId, 'v2')}/sale-house-ref`),

  putHouseLock: (houseId: Id, version = 'v1') => vrzRequest(`${house(houseId, version)}/lock`, 'PUT'),
  // The inner `v2` is fixed and independent of `version`: by default the path runs
  // `/api/v1/estate-project/v2/house/`, then the id and `/lock`. The params also form the body,
  // which is where `lockReason` travels.
  putHouseLockV2: (params: { houseId: Id; lockReason: string }, version = 'v1') =>
    vrzRequest(`${project(version)}/v2/house/${segment(params.houseId)}/lock`, 'PUT', params),
  putHouseUnlock: (houseId: Id, version = 'v1') =>
    vrzRequest(`${house(houseId, version)}/cancel/lock`, 'PUT'),
  /** `status` is the state that the house leaves. */
  postHouseTransferLock: (params: { houses: { houseId: Id; status: number }[] }, version = 'v1') =>
    vrzRequest(`${project(version)}/house/transfer-lock`, 'POST', params),
}
