import createRenderer, { type MarkdownIt } from 'markdown-it'
import attributes from 'markdown-it-attrs'
import boldBesidePunctuation from 'markdown-it-cjk-friendly'
import { getFileUrlsByIds, getFileUrlsByResourceFileIds } from '@/api/resourceFilesApi'
import { reportError } from '@/platform/log'
import { keptAttributes } from './cleanHtml'

type FileKind = 'hlv' | 'resource'
export interface FileLink {
  kind: FileKind
  id: string
}

const keptUrls = 200
const urls = new Map<string, string>()
const keyOf = ({ kind, id }: FileLink) => `${kind}:${id}`

/** Addresses of files that answers point to by id, for as long as the app runs. */
export const fileUrlCache = {
  get: (link: FileLink) => urls.get(keyOf(link)),
  set(link: FileLink, url: string) {
    if (!urls.has(keyOf(link)) && urls.size >= keptUrls) urls.delete(urls.keys().next().value!)
    urls.set(keyOf(link), url)
  },
}

const isFilm = /\.(?:mp4|webm|ogg)$/i
const fileLink = /(!?)\[([^[\]]*)\]\((hlv|resource)_file:\/\/([^()\s]+)\)/g
const escapeAttribute = (text: string) =>
  text.replace(/&/g, '&amp;').replace(/"/g, '&quot;').replace(/</g, '&lt;')

export const videoTag = (url: string) =>
  `<video width="100%" height="180" controls style="background:#999"><source src="${escapeAttribute(url)}" type="video/mp4"></video>`

/** Links whose text names a film become players. */
export const videoLinksToTags = (markdown: string) =>
  markdown.replace(/!?\[[^[\]]*\.mp4\]\(([^()\s]+)\)/g, (_, url) => videoTag(url))

/** The text with the addresses that are known, and the files whose address has still to be asked for. */
export function withKnownFiles(markdown: string) {
  const wanted: FileLink[] = []
  const text = markdown
    .replace(fileLink, (link, picture, title, kind: FileKind, target: string) => {
      const isVideo = isFilm.test(target)
      if (!picture && !isVideo) return link
      const file = { kind, id: target.split('.')[0] }
      const url = fileUrlCache.get(file)
      if (!url) {
        wanted.push(file)
        return link
      }
      return isVideo ? videoTag(url) : `![${title}](${url})`
    })
    .replace(/!\[[^[\]]*\]\((https?:\/\/[^()\s]+\.(?:mp4|webm|ogg))\)/gi, (_, url) => videoTag(url))
  return { text: videoLinksToTags(text).replace(/<\/video>[ \t]*\n{0,2}/g, '</video>\n\n'), wanted }
}

const lookups = new Map<string, Promise<boolean>>()

/** Asks for a file's address; false when there is none. */
export function findFile(file: FileLink): Promise<boolean> {
  const known = lookups.get(keyOf(file))
  if (known) return known
  const ask = async () => {
    try {
      const request = file.kind === 'hlv' ? getFileUrlsByIds : getFileUrlsByResourceFileIds
      const { data } = await request([file.id], { isShowToast: 'none' })
      const url = data?.[0]?.url
      if (url) fileUrlCache.set(file, url)
      return Boolean(url)
    } catch (error) {
      reportError('no address of file', error, file.id)
      return false
    } finally {
      lookups.delete(keyOf(file))
    }
  }
  const lookup = ask()
  lookups.set(keyOf(file), lookup)
  return lookup
}

/** An answer's markdown with all its files resolved, as far as the services know them. */
export async function prepareAnswerMarkdown(markdown: string): Promise<string> {
  for (const file of withKnownFiles(markdown).wanted) await findFile(file)
  return withKnownFiles(markdown).text
}

const attribute = `(?:md-click|(?:${keptAttributes.join('|')})=(?:"[^"]*"|[^\\s"{}]+))`
const textBrace = new RegExp(`\\{(?!\\s*${attribute}(?:\\s+${attribute})*\\s*\\})`, 'g')
/** Stands for such a brace while attributes are read. */
const hiddenBrace = '\ue010'

/** Braces hold attributes only if an answer may have them; all other text in braces is shown. */
function keepTextInBraces(markdown: MarkdownIt) {
  type Token = ReturnType<MarkdownIt['parse']>[number]
  const replaceIn = (tokens: Token[], from: RegExp | string, to: string) => {
    for (const token of tokens) {
      token.content = token.content.replaceAll(from, to)
      token.info = token.info.replaceAll(from, to)
      replaceIn(token.children ?? [], from, to)
    }
  }
  const { ruler } = markdown.core
  ruler.before('curly_attributes', 'hide-braces', ({ tokens }) => replaceIn(tokens, textBrace, hiddenBrace))
  ruler.after('curly_attributes', 'show-braces', ({ tokens }) => replaceIn(tokens, hiddenBrace, '{'))
}

/** Lists keep the marks that their writer gave them, as text. */
function writeListMarks(markdown: MarkdownIt) {
  markdown.core.ruler.push('list-marks', ({ tokens, Token }) => {
    tokens.forEach((token, index) => {
      if (token.type !== 'list_item_open') return
      const content = tokens.slice(index + 1, index + 3).find(({ type }) => type === 'inline')
      if (!content) return
      const mark = new Token('text', '', 0)
      mark.content = `${token.info}${token.markup} `
      content.children?.unshift(mark)
    })
  })
}

export const answerMarkdownRenderer = createRenderer({
  html: true,
  linkify: true,
  typographer: true,
  breaks: true,
})
  .use(boldBesidePunctuation)
  .use(attributes)
  .use(keepTextInBraces)
  .use(writeListMarks)
