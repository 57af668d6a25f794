import type { HttpAnswer } from '@/qv-base/http/http'

type BridgeMember = 'openEnterpriseChat' | 'scanQRCode'

/** The work-messaging client's script interface. This app never runs inside that client, so it is empty. */
export const JWeixin: Partial<Record<BridgeMember, (params: object) => Promise<HttpAnswer>>> = {}

const bridged =
  (member: BridgeMember) =>
  async (params: object = {}): Promise<HttpAnswer> =>
    JWeixin[member]?.(params) ?? { code: -1, data: {}, msg: `没有方法：JWeixin.${member}` }

export const openEnterpriseChat = bridged('openEnterpriseChat')
export const scanQRCode = bridged('scanQRCode')
