/** "*" grants every code except those with an "@", which must be listed exactly. */
export function verifyPermission(codes: unknown, code: unknown): boolean {
  if (!Array.isArray(codes) || typeof code !== 'string') return false
  return codes.includes(code) || (!code.includes('@') && codes.includes('*'))
}
