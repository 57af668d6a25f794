import { expect, it } from 'vitest'
import { isVoiceSessionPending, voiceSessionDisplayState } from './voiceSalesHelpers'

it.each([
  [undefined, undefined, 'transcribing'],
  ['PROCESSING', { analysis: { analysisStatus: 'SUCCESS' } }, 'transcribing'],
  ['FAILED', { analysis: { analysisStatus: 'SUCCESS' } }, 'failed'],
  [undefined, { asrStatus: 'SUCCESS' }, 'processing'],
  ['SUCCESS', { analysis: null }, 'processing'],
  ['SUCCESS', { sessionStatus: 'FAILED', analysis: { analysisStatus: 'SUCCESS' } }, 'success'],
  ['SUCCESS', { sessionStatus: 'PROCESSING', failStage: 'AI_ANALYSIS' }, 'failed'],
  ['SUCCESS', { sessionStatus: 'COMPLETED', analysis: { analysisStatus: 'SUBMITTED' } }, 'processing'],
  ['SUCCESS', { sessionStatus: 'COMPLETED' }, 'unavailable'],
])('a recording %j of session %j is %s', (asrStatus, session, state) => {
  expect(voiceSessionDisplayState({ asrStatus }, session)).toBe(state)
  expect(isVoiceSessionPending({ asrStatus }, session)).toBe(['transcribing', 'processing'].includes(state))
})
