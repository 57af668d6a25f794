/** A picture's address with a processing step of the image host; empty without a picture. */
export const ossPicture = (url: string | null | undefined, process: string) =>
  url ? `${url}${url.includes('?') ? '&' : '?'}x-oss-process=${process}` : ''
