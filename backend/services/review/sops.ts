/*
 * Takes a guided review through its stages and stores what each stage submits. The app asks which
 * stage to open, submits to a new or known record, and can then read or delete it. Reading and
 * deleting go through requireSop, which checks the record and then its customer.
 */
import { type Call, applyEdit, defineService, refuse } from '#backend/server/service'
import { sops } from '#backend/world/sops'
import { requireCustomer } from '../customer/customers'

const found = (id: unknown) => sops.find(id) ?? refuse('404', '盘客记录不存在或已删除')
function requireSop(call: Call, id: unknown) {
  const sop = found(id)
  requireCustomer(call, sop.vorId)
  return sop
}

export default defineService({
  'GET /panke/panke/sop/has-auth': ({ session }) => sops.isOffered(session.estateId),
  'GET /panke/panke/sop/last-panke-sop': call =>
    sops.last(requireCustomer(call, call.query.vorId).vorId, call.query.type),
  'POST /panke/panke/sop/v2/:vorId/stage': (call: Call) => {
    const customer = requireCustomer(call, call.params.vorId)
    const last = sops.last(customer.vorId)
    const visit = call.world.visits.ofCustomer(customer.vorId).at(-1)
    // An unfinished record resumes at its stored stage; without one, or after a finished one, the
    // review starts at 1.
    return { stage: last && !last.sopFinished ? last.stage : 1, bizId: visit?.id ?? '' }
  },
  'POST /panke/panke/sop/v2/submit': call => {
    const { id, customerId, visitId, type, fileId, duration, stage } = call.body
    // Only type 3 at the last stage depends on an upload, which must be complete before the record
    // changes.
    if (Number(stage) === 3 && Number(type) === 3 && !call.files.find(fileId ?? '')?.complete)
      refuse('400', '录音文件不存在，请重新上传')
    const known = id ? found(id) : sops.add(requireCustomer(call, customerId).vorId, { visitId })
    const isLast = Number(stage) === 3
    applyEdit(known, {
      type: Number(type),
      stage: Number(stage),
      status: isLast ? 2 : 1,
      fileId,
      duration: Number(duration),
    })
    return known.id
  },
  'POST /panke/panke/sop/v2/detail/:sopId': call => requireSop(call, call.params.sopId),
  'DELETE /panke/panke/sop/v2/delete': call => sops.remove(requireSop(call, call.query.bizId)),
})
