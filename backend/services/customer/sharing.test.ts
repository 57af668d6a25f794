// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { chats } from '#backend/world/chats'
import { collaborations } from '#backend/world/collaborations'
import recordings from '../recording/recordings'
import summaries from '../recording/summaries'
import visits from '../visit/detail'
import sharedLink from './sharedLink'
import sharing from './sharing'

/**
 * The recording, summary and visit services are mounted too, because an invitation has to take
 * effect there as well.
 */
const { ask, as } = backendOf(recordings, sharedLink, sharing, summaries, visits)

it('tells collaborators of their invitation, and shows them the talks until they are removed', async () => {
  const customer = world.customers.find('10100001')!
  const visit = world.visits.ofCustomer(customer.vorId).find(({ recordingIds }) => recordingIds.length)!
  const [recordingId] = visit.recordingIds
  const colleague = as('9003')
  // Sends all four requests afresh at each call, so the same probe serves before the invitation,
  // during it and after the removal.
  const codes = () =>
    Promise.all(
      [
        `GET /ai-voice/app/visit/${visit.id}`,
        `GET /ai-voice/app/audio/info?id=${recordingId}`,
        `GET /ai-voice/app/audio/text?id=${recordingId}`,
        `GET /template-center/app/aide/v2/page?bizId=${recordingId}`,
      ].map(async request => (await ask(request, undefined, colleague)).code),
    )
  const refused = ['403', '403', '403', '403']
  // Shows that the colleague starts without access; otherwise the success further down would prove
  // nothing.
  expect(await codes()).toEqual(refused)
  const invitation = {
    collaborateId: collaborations.of(customer).id,
    comment: '周六我不在，请你接待',
    members: [{ userId: '9003', authority: 'VIEW' }],
  }
  // Sent as 9001, since inviting needs the right to edit this customer.
  await ask('POST /customer/customer-collaborate/members', invitation, as('9001'))
  // The newest message is taken, as the chat may already hold older cards.
  const card = chats.messagesOf('im_9003', 'C2C', 'im_assistant').at(-1)
  expect(card?.payload.data).toContain('周六我不在，请你接待')
  expect(await codes()).toEqual(['0', '0', '0', '0'])
  // Removes the member in the world directly, so this step tests the effect of a removal and not
  // its route.
  collaborations.remove(customer, ['9003'])
  expect(await codes()).toEqual(refused)
})

it('finds the journey behind a link by either id of the customer', async () => {
  const customer = world.customers.find('10100007')!
  const journey = (query: string) => ask(`GET /ai-voice/out/trajectory?${query}`)
  const known = await journey(`vorId=${customer.vorId}`)
  // Guards the comparison below, which two empty answers would also pass.
  expect(known.data).not.toEqual([])
  expect(await journey(`customerId=${customer.aivoiceId}`)).toEqual(known)
})

it('shows a customer without a consultant to whoever has their link, also without a session', async () => {
  const { vorId } = world.customers.add('1101', { name: '方圆', phone: '13700000003' })
  const collaboration = collaborations.of(world.customers.find(vorId)!)
  // The link must be switched on before the request, which is sent without any user.
  collaborations.setLink(collaboration, { linkSwitch: 1, linkVisibility: 2, linkExpire: 0 })
  expect(await ask(`GET /customer/out/customer/detail/${collaboration.id}`)).toMatchObject({
    code: '0',
    data: { cusName: '方圆' },
  })
})
