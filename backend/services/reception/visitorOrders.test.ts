import { afterEach, expect, it, vi } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { minutesAgo } from '#backend/world/time'
import visitorOrders from './visitorOrders'

afterEach(() => vi.useRealTimers())

it.each([
  ['running', 0, 1],
  ['synchronising', 1, 2],
  ['transcribed', 5000, 3],
])('gives the recording to the order of its time only, made while it is %s', async (_, waited, hoursAgo) => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { ask, as } = backendOf(visitorOrders)
  const order = async (visitTime: string) => {
    const body = { phone: '139****0001', name: '周先生', userId: '9011', visitTime }
    return world.visits.find((await ask('POST /ai-voice/app/visit', body, as('9011'))).data)!
  }
  const reception = world.virtualVisits.start('9011', '1101', minutesAgo(hoursAgo * 60))
  const end = () => world.virtualVisits.end(world.virtualVisits.find(reception.receptionId)!)
  if (waited) end()
  vi.advanceTimersByTime(waited)
  const stranger = await order(minutesAgo(600))
  const visit = await order(reception.startTime)
  if (!waited) end()
  vi.advanceTimersByTime(5000)
  expect(world.recordings.ofVisit(visit.id)).toMatchObject([{ status: 4, vorId: visit.vorId }])
  expect(stranger.recordingIds).toEqual([])
})
