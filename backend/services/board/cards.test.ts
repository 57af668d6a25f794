/*
 * Runs each catalogue card marked hasUse through the app's own loader, with the backend services
 * answering as user 9002. The routes that the app calls are forwarded by a proxy, so none has to
 * be listed here. Problems are gathered in one list, and a failure names all the cards concerned
 * at once.
 */
import { afterAll, expect, it } from 'vitest'
import { cardCatalogue } from '#backend/records/board/cardCatalogue'
import { backendOf } from '#backend/testing/ask'
import { dayAt } from '#backend/world/time'
import { useBackend } from '@/qv-base/testing/backend'
import { componentOf } from '@/qvapp-quantum/dataQuantum/cards'
import { isLoadable, loadCard } from '@/qvapp-quantum/dataQuantum/loaders'
import directory from '../account/directory'
import clinicCards from './clinicCards'
import customerCards from './customerCards'
import speechCards from './speechCards'
import staffCards from './staffCards'

const { ask, as } = backendOf(directory, clinicCards, customerCards, speechCards, staffCards)
const manager = as('9002')
/**
 * The proxy passes its target, unused here, and the property name, which is the route itself. GET
 * routes are asked without a body.
 */
const forward = (_: object, route: string) => (request: { data?: object }) =>
  ask(route, route.startsWith('GET') ? undefined : request.data, manager)
const phone = useBackend(new Proxy({}, { get: forward }))
afterAll(phone.end)

it('can load and show every card that the catalogue offers', async () => {
  const period = { dateType: 'month', startTime: dayAt(-30, '00:00'), endTime: dayAt(0, '23:59') }
  const request = {
    ...period,
    timeType: 'last_event_time',
    tenantId: '11',
    estateId: '1101',
    customerParam: null,
  }
  const missing: string[] = []
  for (const card of cardCatalogue.filter(({ hasUse }) => hasUse)) {
    // A card without a loader is noted and not loaded, but its component is still checked below.
    if (!isLoadable(card)) missing.push(`loader of ${card.type}`)
    else if ((await loadCard(card, { ...request, config: card.config }, { marketingAuth: 0 })).loadFailed)
      missing.push(`answer for ${card.type}`)
    if (!componentOf(card)) missing.push(`component of ${card.type}`)
  }
  expect(missing).toEqual([])
})
