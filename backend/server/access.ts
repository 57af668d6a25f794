/** Paths that need no session. */
const open = [
  /^\/(?:login|validate|logout)(?:\/|$)/,
  /^\/wework\/login$/,
  /^\/auth\/(?:verificationCode|password\/)/,
  /^\/auth\/\/?v6\/(?:login|code-login|third-login|reset-password|logout)$/,
  /^\/saas\/v2\/dict\//,
  /\/(?:out|open-api)\//,
  /^\/(?:oss|web|web-flow-h5|edu-h5|shorturl|dc|log|track)(?:\/|$)/,
  /^\/file\/storage\//,
  /^\/alioss\//,
  // The sales module asks these before its login, and sends no cookies with an upload.
  /^\/(?:panke\/abutment-estate|auth\/v6\/enterprise-chat\/(?:user|bind))$/,
  /^\/vazaviv-basic-platform\/api\/app\/(?:login-)?verify-code$/,
  /^\/vazaviv-sale\/card\/v\d\/(?:avatar|code|up-attach-file|uni-app\/upload-attach-files)$/,
  /^\/api\/v1\/happy-newspaper\.png$/,
  // Pictures and pages that load without the module's cookies.
  /^\/(?:api\/getGuestCode|api\/v3\/qr\/common|pdf\/pdf\/getImage\/index\.png|voice\/getVoiceUrl)$/,
  /^\/local-backend\//,
]

/** Services of the second module: without a session they answer code -1001 instead of HTTP 401. */
const ofModule =
  /^\/(?:vazaviv-[^/]+|auth\/\/?v6|api|crm|report|voice|msg|my|estate|alioss|vorane-edu|panke\/(?:getPankeConfig|abutment-estate|role-switch))(?:\/|$)/

export const isOpen = (path: string) => open.some(rule => rule.test(path))
export const isOfModule = (path: string) => ofModule.test(path)
