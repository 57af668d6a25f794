/*
 * Swaps links to mp4 videos in an answer's text for short markers, and later puts the processed
 * video in their place. Detection returns the marked text and remembers each link in a map private
 * to the instance; replacement looks for those markers in the answer's markdown blocks. Both steps
 * must therefore use the same instance.
 */
import { markdownBlocksOf, type AnswerBlock } from './answerBlocks'
import { processResourceLink } from './answerOperations'

export interface VideoPlaceholder {
  alt: string
  url: string
  processed: boolean
}
type VideoLink = { link: string; alt: string; url: string }

export const videoMarker = /\[VIDEO_PLACEHOLDER_\w+\]/g
const markerOf = (key: string) => `[VIDEO_PLACEHOLDER_${key}]`

/**
 * Gives the same URL the same marker each time the text is read. The shift keeps the hash an
 * unsigned 32-bit number: "ab" gives 97 * 31 + 98 = 3105, written "2e9".
 */
const generateHashId = (url: string) =>
  [...url].reduce((hash, sign) => (hash * 31 + sign.charCodeAt(0)) >>> 0, 0).toString(36)

const videoLines = (text: string) => text.split('\n').filter(line => line.includes('.mp4'))

/** From the strictest reading to the loosest; the first that finds a link decides. */
const passes: ((text: string) => VideoLink[])[] = [
  text =>
    videoLines(text).flatMap(line => {
      // Reads only the first link of a line; a line without one yields undefined and is skipped.
      const [link, alt = '', url = ''] = /!?\[([^[\]]*)\]\s*\(([^)]*)\)/.exec(line) ?? []
      return link && (alt.includes('.mp4') || url.includes('.mp4')) ? [{ link, alt, url }] : []
    }),
  text =>
    [...text.matchAll(/!?\[([^\]]*\.mp4[^\]]*)\]\(([^)]+)\)/gi)].map(([link, alt, url]) => ({
      link,
      alt,
      url,
    })),
  text =>
    videoLines(text).flatMap(line => {
      const [link, alt, url] = /(?:!?\[([^\]]*)\])?\((\w+:\/\/[^)]*\.mp4[^)]*)\)/.exec(line) ?? []
      return link ? [{ link, alt: alt || '视频', url }] : []
    }),
]

/** Holds videos back while an answer grows, so that no player is rebuilt with every piece. */
export function videoPlaceholders() {
  const pendingVideoPlaceholders = new Map<string, VideoPlaceholder>()

  function detectAndReplaceVideos(text: string) {
    if (!/\.mp4/i.test(text)) return text
    const links = passes.map(pass => pass(text)).find(found => found.length) ?? []
    return links.reduce((marked, { link, alt, url }) => {
      const key = `VIDEO_${generateHashId(url)}`
      // Finding a link again resets processed, so that its new marker gets replaced too.
      pendingVideoPlaceholders.set(key, { alt, url, processed: false })
      return marked.split(link).join(markerOf(key))
    }, text)
  }

  async function replaceVideoPlaceholders({ contextData }: { contextData?: AnswerBlock[] }) {
    for (const [key, entry] of [...pendingVideoPlaceholders]) {
      const blocks = markdownBlocksOf(contextData).filter(({ data }) => data.content?.includes(markerOf(key)))
      // An entry whose marker is in no block yet stays for a later call.
      if (entry.processed || !blocks.length) continue
      // Set before the await, so an overlapping call doesn't process the same video twice.
      entry.processed = true
      const video = await processResourceLink(`![${entry.alt}](${entry.url})`, 'video')
      // The content is read again after the await, which keeps text added meanwhile.
      for (const { data } of blocks) data.content = data.content.split(markerOf(key)).join(video)
    }
  }

  return { detectAndReplaceVideos, replaceVideoPlaceholders }
}
