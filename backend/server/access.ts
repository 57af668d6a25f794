/** Paths that need no session. */
const open = [
  /^\/(?:login|validate|logout)(?:\/|$)/,
  /^\/wework\/login$/,
  /^\/auth\/(?:verificationCode|password\/)/,
  /^\/auth\/\/?v6\/(?:login|code-login|third-login|reset-password|logout)$/,
  /^\/saas\/v2\/dict\//,
  // Comments on a customer are for colleagues, also behind a shared link.
  /\/(?:out|open-api)\/(?!comment\/)/,
  /^\/(?:oss|web|web-flow-h5|edu-h5|shorturl|dc|log|track)(?:\/|$)/,
  /^\/file\/storage\//,
  // The sales module asks these before its login.
  /^\/(?:panke\/abutment-estate|auth\/v6\/enterprise-chat\/(?:user|bind))$/,
  /^\/vazaviv-basic-platform\/api\/app\/(?:login-)?verify-code$/,
  /^\/api\/v1\/happy-newspaper\.png$/,
  // Pictures and pages that load without the module's cookies.
  /^\/(?:api\/getGuestCode|api\/v3\/qr\/common|pdf\/pdf\/getImage\/index\.png|voice\/getVoiceUrl)$/,
  /^\/local-backend\//,
]

/** Services of the second module: without a session they answer code -1001 instead of HTTP 401. */
const ofModule =
  /^\/(?:vazaviv-[^/]+|auth\/\/?v6|api|crm|report|voice|msg|my|estate|alioss|vorane-edu|panke\/(?:getPankeConfig|abutment-estate|role-switch))(?:\/|$)/

/**
 * Whether a page of another website calls the test switches, which need no session. Requests from outside a browser
 * have no `Origin` header.
 */
export function isForeign(path: string, { url, headers }: Request) {
  const { host } = new URL(url)
  const origin = headers.get('origin')
  return path.startsWith('/local-backend/') && origin !== null && !origin.endsWith(`//${host}`)
}

export const isOpen = (path: string) => open.some(rule => rule.test(path))
export const isOfModule = (path: string) => ofModule.test(path)
