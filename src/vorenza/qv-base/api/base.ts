/*
 * Binds method, path and, for some requests, the answer's type, so that callers pass only
 * parameters. `vrzEndpoint` makes a function that takes them; `vrzRequest` serves the calls that
 * have none. Nothing is sent on import and no state is kept here.
 */
import { type VrzPage, vrzEndpoint, vrzRequest, vrzServicePrefixes } from '../http/request'
import type { Id } from '../utils/storage'

/**
 * One record of either house search. The page search wraps the records in a `VrzPage`; the other
 * answers with a list that may be null and a total that may be text.
 */
export interface FoundHouse {
  houseId: Id
  saleStatus?: number | null
  kind?: string
  houseName?: string
  roomFullName?: string
  /**
   * May be text, a number or null, so convert it before calculating with it.
   */
  preBuildArea?: string | number | null
}

const { basic, sale } = vrzServicePrefixes

/** Requests of the basic-platform and sale services. */
export const vrzBaseApi = {
  sendSmsCode: vrzEndpoint('POST', `${basic}/api/app/verify-code`),
  checkSmsCode: vrzEndpoint('POST', `${basic}/auth/v1/verify-auth-code`),
  teamUser: vrzEndpoint('GET', `${basic}/api/team/user`),
  getUserInfo: () => vrzRequest<{ userAvatar?: string }>(`${basic}/user/v1/c/user-info-detail`),
  saleMsgConfigQueryMsgPopup: () => vrzRequest(`${sale}/sale-msg-config/v1/query-msg-popup`),
  saleMsgConfigSwitchMsgPopup: vrzEndpoint('POST', `${sale}/sale-msg-config/v1/switch-msg-popup`, {
    isShowLoading: true,
  }),
  logoff: vrzEndpoint('POST', `${basic}/api/app/logoff`),
  baseDicQueryDicTree: vrzEndpoint('GET', `${basic}/base-dic/v1/query-dic-tree`),
  fileVideoMultipartInit: vrzEndpoint('POST', `${basic}/file/v1/video/multipart/init`),
  tenantQccConfQueryEnterpriseInfo: vrzEndpoint('POST', `${basic}/tenant-qcc-conf/query-enterprise-info`),
  getEstateHouseNamePageSearch: vrzEndpoint<VrzPage<FoundHouse> | null>(
    'POST',
    `${basic}/estate-house/house-name-page-search`,
    {
      isShowLoading: true,
    },
  ),
  estateProjectHouseSearchAll: vrzEndpoint<{ records?: FoundHouse[] | null; total?: number | string } | null>(
    'GET',
    `${basic}/api/v2/estate-project/house-search-all`,
  ),
  getThirdAppId: vrzEndpoint('GET', `${basic}/wecom/v2/third-app-id`, { isReject: false }),
}
