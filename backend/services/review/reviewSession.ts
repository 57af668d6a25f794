import type { PankeSopSubmit } from '../../../src/api/pankeApi'
import { type Call, defineService, refuse } from '#backend/server/service'
import { sops } from '#backend/world/sops'
import { requireCustomer } from '../customer/customers'

/** How long the AI writes summary and to-dos of a recording. */
const analysis = 15_000
const longest = 3600

function textsOf({ summary = '', followStrategy = '', salesManagerIntentLevel = '' }: PankeSopSubmit) {
  if (Math.max(summary.length, followStrategy.length) > 1000) refuse('400', '内容最多1000字')
  return { summary, followStrategy, salesManagerIntentLevel }
}

export default defineService({
  /** Managers review a customer whenever they open one; everybody else says so first. */
  'GET /panke/panke/sop/v2/start-permission': ({ user, session, world }) =>
    !world.people.manages(user, session.estateId),
  'GET /panke/panke/sop/v2/sales-manager-intent-level': call => {
    const { vorId } = requireCustomer(call, call.query.vorId)
    return { salesManagerIntentLevel: sops.last(vorId, 4)?.salesManagerIntentLevel ?? '' }
  },
  'POST /panke/panke/sop/v2/operation-record': call => void requireCustomer(call, call.body.vorId),
  'POST /panke/panke/sop/v3/submit': (call: Call<PankeSopSubmit>) => {
    const { body, files, world } = call
    // The customer may have been handed to a colleague since.
    const customer = world.customers.find(body.customerId) ?? refuse('400', '客户不存在或已被删除')
    const type = Number(body.type)
    const file = type === 3 ? files.find(body.fileId ?? '') : undefined
    if (type === 3 && !file?.complete) refuse('400', '录音文件不存在，请重新上传')
    if (!(body.duration >= 0 && body.duration <= longest)) refuse('400', '盘客时长不正确')
    const texts = textsOf(body)
    if (type === 4 && !Object.values(texts).some(text => text.trim())) refuse('400', '请至少填写一项内容')
    const isWritten = type !== 3
    const made = sops.add(customer.vorId, {
      ...texts,
      userId: call.user.id,
      // The AI writes what is missing beside a recording.
      ...(!isWritten && {
        summary: texts.summary || undefined,
        followStrategy: texts.followStrategy || undefined,
      }),
      type,
      stage: 3,
      status: isWritten ? 3 : 2,
      sopFinished: isWritten,
      analysisFinished: isWritten,
      duration: body.duration,
      fileId: body.fileId,
      ...(body.visitId && { visitId: body.visitId }),
    })
    const finish = () => Object.assign(made, { status: 3, sopFinished: true, analysisFinished: true })
    if (!isWritten) setTimeout(finish, analysis)
    // Nobody opens the record of a review without texts.
    return type === 5 ? '' : made.id
  },
  'GET /panke/app/panke/vor/customer/panke-record': call => {
    const { vorId } = requireCustomer(call, call.query.vorId)
    if (!sops.last(vorId) && !call.world.visits.ofCustomer(vorId).length) refuse('400', '该客户暂无盘客记录')
  },
})
