/** The parts of a masked name around its run of stars, which the typed characters replace. */
export function parseUserName(userName: string) {
  const [, prefix = '', suffix = ''] = /^([^*]*)\*+(.*)$/.exec(userName) ?? []
  const isSingleCharName = userName.includes('*') ? !prefix && !suffix : userName.trim().length === 1
  return { prefix, suffix, isSingleCharName }
}

/** "·" joins the parts of many names. */
export const hasOnlyNameCharacters = (text: string) => /^[\u4e00-\u9fa5A-Za-z0-9·]*$/.test(text)
