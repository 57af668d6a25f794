// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { collaborations } from '#backend/world/collaborations'
import { points } from '#backend/world/points'
import recordings from '../recording/recordings'
import summaries from '../recording/summaries'
import visitDetail from '../visit/detail'
import forms from './forms'
import intent from './intent'
import people from './people'
import profile from './profile'

/**
 * All these services are mounted together because the requests below reach across customers,
 * recordings, summaries and visits.
 */
const { ask, as } = backendOf(forms, intent, people, profile, recordings, summaries, visitDetail)

/**
 * The fixtures are read once, when the module loads, since the table below builds request strings
 * and bodies from their ids. The non-null marks rest on the sample world holding this customer
 * with a recorded visit.
 */
const customer = world.customers.find('10100001')!
const { vorId, aivoiceId: customerId } = customer
const visit = world.visits.ofCustomer(vorId).find(({ recordingIds }) => recordingIds.length)!
const [audioId] = visit.recordingIds
const [point] = points.of(customer, 'focus')
const form = { vorId, cusName: customer.name, newPhone: customer.phone }

// Each row is a request that changes something, with a body naming real records, so that a refusal
// comes from the missing right and not from a bad id.
it.each<[string, object]>([
  ['POST /customer/customer/phone/update/v2', form],
  ['POST /customer/customer/portrait/submit', { vorId, fieldId: '202', fieldValue: '改写' }],
  ['POST /customer/customer/intent/manual-update', { vorId, targetIntentLevel: 'E' }],
  ['POST /customer/customer/intent/rejudge', { vorId }],
  ['POST /panke/panke/new/sop/two/stage/focus/create', { customerId }],
  [`DELETE /panke/focus/delete-focus?id=${point.id}`, {}],
  ['PUT /ai-voice/visit/major-sale', { visitId: visit.id, majorSaleUserId: '9013' }],
  ['POST /ai-voice/visit/unbind-audios', { visitId: visit.id, audioIds: [audioId] }],
])('lets nobody with the right to look %s', async (request, body) => {
  // The right to look is granted first. Without it a 403 could merely mean that the customer is
  // out of reach.
  collaborations.invite(customer, '9013', 'VIEW')
  expect(await ask(request, body, as('9013'))).toMatchObject({ code: '403' })
})

it('shares and sums up recordings only for those who may hear them', async () => {
  const stranger = as('9014')
  const share = 'POST /ai-voice/app/share/case/create'
  // Tried before the recording is shared, as sharing it is what later opens the summaries to this
  // user.
  expect(await ask(share, { audioId }, stranger)).toMatchObject({ code: '403' })
  const { data: caseId } = await ask(share, { audioId }, as('9001'))
  expect(caseId).toBeTruthy()
  // A colleague with whom the recording was shared reads its summaries, but deletes none.
  const page = `GET /template-center/app/aide/v2/page?bizId=${audioId}`
  // Runs after the share above. The deletion below takes its id from this page, so the recording
  // needs at least one summary.
  const { data } = await ask(page, undefined, stranger)
  const remove = 'DELETE /template-center/app/aide/v2/del-aide-history'
  expect(await ask(remove, { id: data.content[0].id }, stranger)).toMatchObject({ code: '403' })
})
