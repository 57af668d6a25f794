/** Pictures and files get whole addresses, as real servers give them. */
export const withOrigin = (json: string, origin: string) =>
  json.replace(/"\/(oss|file\/storage)\//g, `"${origin}/$1/`)
