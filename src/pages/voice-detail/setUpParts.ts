import type { definePart, VoiceDetail } from './context'

const parts = import.meta.glob<ReturnType<typeof definePart>>(['./parts/*.ts', '!./parts/*.test.ts'], {
  eager: true,
  import: 'default',
})
/** Runs what lies in `parts/`, each in the set-up of the page. */
export const setUpParts = (detail: VoiceDetail) => Object.values(parts).forEach(setUp => setUp(detail))
