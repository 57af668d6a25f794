import { queryPankeIm, type TransitRecord } from '@/api/pankeApi'
import { pageUrl } from '@/platform/pages'
import { POST } from '@/qv-base/http/http'

/** A server that keeps sending further requests must not keep the page busy for ever. */
const mostSteps = 10

/** Follows the server's jumps to the page that a review link leads to; undefined when they lead nowhere. */
export async function resolveJump(customerId: string, fieldId: string) {
  let jump: TransitRecord | undefined = (await queryPankeIm({ customerId, type: 0 })).data
  for (let step = 0; jump?.target?.url && step < mostSteps; step++) {
    const { url, p }: NonNullable<TransitRecord['target']> = jump.target
    const action = jump.action || 'open'
    if (action === 'open') return pageUrl(url, { ...p, customerId, fieldId })
    // The request carries the user's token, so it must stay on our own server.
    if (action !== 'request' || !/^\/(?![/\\])/.test(url)) return
    jump = (await POST<TransitRecord>({ url, params: p ?? {} })).data
  }
}
