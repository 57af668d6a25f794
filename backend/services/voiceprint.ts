/*
 * Answers the current person's voiceprint status from a kept map, or NONE when the map has no
 * entry.
 */
import type { VoiceprintStatus } from '../../src/qv-base/http/interfaces/voiceprint'
import { keep } from '../kept'
import { defineService } from '../service'

const voiceprints = keep('voiceprints', () => new Map<string, VoiceprintStatus>())

export default defineService({
  'GET /saas/voiceprint/status': ({ user }) =>
    voiceprints.get(user.id) ?? { status: 'NONE', hasActive: false },
})
