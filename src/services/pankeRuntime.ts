/** Where the running review session is stored. */
export const pankeSessionKey = 'QV_CUSTOMER_DETAIL_PANKE_SESSION'
const runtimeKey = 'QV_CUSTOMER_DETAIL_PANKE_SESSION_RUNTIME_ID'

/** Identifies this run of the app; a reload starts a new one. */
export function pankeRuntimeId(): string {
  const run = globalThis as unknown as Record<string, string | undefined>
  return (run[runtimeKey] ??= `${Date.now()}_${Math.random()}`)
}
