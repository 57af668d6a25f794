// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import essays from './essays'
import practice from './practice'
import rhetoric from './rhetoricCentre'

const { ask, as } = backendOf(essays, practice, rhetoric)

it.each([
  ['GET /ai-voice/app/standard/rhetoric/page'],
  ['POST /ai-voice/app/essay/page', {}],
  ['POST /ai-voice/app/essay/contribute/page', {}],
  ['POST /ai-voice-practice/api/practice/tasks/page', {}],
])('%s shows nothing of the project that the user has left', async (request, body?: object) => {
  // The user is the same for both counts, so only the estate differs.
  const rows = async (estateId: string) =>
    (await ask(request, body, as('9001', estateId))).data.content.length
  // This proves that the request can return rows at all; without it, an endpoint that is empty for
  // everyone would pass the check for zero below.
  expect(await rows('1101')).toBeGreaterThan(0)
  expect(await rows('1201')).toBe(0)
})
