// @vitest-environment node
import { expect, it } from 'vitest'
import { requestedAt, visitApprovals } from './visitApprovals'

it('has a request that waits for approval, made after the visit', () => {
  const waiting = visitApprovals.find('470001')!
  expect(waiting.state).toBeUndefined()
  // Both are "YYYY-MM-DD HH:mm:ss" texts, so comparing them as strings compares the times.
  expect(waiting.visit.startTime < requestedAt).toBe(true)
})
