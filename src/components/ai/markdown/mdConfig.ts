import createRenderer, { type MarkdownIt } from 'markdown-it'
import attributes from 'markdown-it-attrs'
import { getFileUrlsByIds, getFileUrlsByResourceFileIds } from '@/api/resourceFilesApi'
import { reportError } from '@/platform/log'
import { emphasisAt, hideMarks, hideTextMarks, showMarks } from '@/utils/markdownMarks'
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

/** A link in a table has to stay in its cell. */
export const isInTable = (text: string, at: number) =>
  /^[ \t]*\|/.test(text.slice(text.lastIndexOf('\n', at) + 1, at))

/** The text with the addresses that are known, and the files whose address has still to be asked for. */
export function withKnownFiles(markdown: string) {
  const wanted: FileLink[] = []
  const text = markdown
    .replace(fileLink, (link, picture, title, kind: FileKind, target: string) => {
      const isVideo = isFilm.test(target) || title.endsWith('.mp4')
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
  const spaced = videoLinksToTags(text).replace(/<\/video>[ \t]*\n{0,2}/g, (end, at: number, all: string) =>
    isInTable(all, at) ? end : '</video>\n\n',
  )
  return { text: spaced, wanted }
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

/** Shows marks that are meant as text. Braces hold attributes only if an answer may have them. */
function keepTextMarks(markdown: MarkdownIt) {
  type Token = ReturnType<MarkdownIt['parse']>[number]
  const changeTexts = (tokens: Token[], change: (text: string) => string) => {
    for (const token of tokens) {
      token.content = change(token.content)
      token.info = change(token.info)
      changeTexts(token.children ?? [], change)
    }
  }
  const { ruler } = markdown.core
  ruler.before('block', 'hide-marks', state => {
    state.src = hideTextMarks(state.src)
  })
  ruler.before('curly_attributes', 'hide-braces', ({ tokens }) =>
    changeTexts(tokens, text => text.replace(textBrace, hideMarks)),
  )
  ruler.after('curly_attributes', 'show-marks', ({ tokens }) => changeTexts(tokens, showMarks))

  markdown.inline.State = class extends markdown.inline.State {
    override scanDelims(start: number) {
      let end = start
      while (end < this.posMax && this.src[end] === this.src[start]) end++
      const { opens, closes } = emphasisAt(this.src.slice(0, this.posMax), start, end)
      return { can_open: opens, can_close: closes, length: end - start }
    }
  }
}

/** Lists keep the marks that their writer gave them, as text. */
function writeListMarks(markdown: MarkdownIt) {
  markdown.core.ruler.push('list-marks', state => {
    const { tokens, Token } = state
    state.tokens = tokens.flatMap((token, index) => {
      if (token.type !== 'list_item_open') return token
      const mark = new Token('text', '', 0)
      mark.content = `${token.info}${token.markup} `
      const content = tokens.slice(index + 1, index + 3).find(({ type }) => type === 'inline')
      if (content) {
        content.children?.unshift(mark)
        return token
      }
      const line = new Token('inline', '', 0)
      line.children = [mark]
      return [token, line]
    })
  })
}

export const answerMarkdownRenderer = createRenderer({ html: true, linkify: true, breaks: true })
  // Indented text, "[客户]: ..." and a text above "---" are ordinary text.
  .disable(['code', 'reference', 'lheading'])
  .use(attributes)
  .use(keepTextMarks)
  .use(writeListMarks)
