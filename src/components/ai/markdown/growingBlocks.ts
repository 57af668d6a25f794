import { answerMarkdownRenderer as renderer } from './mdConfig'

type Token = ReturnType<typeof renderer.parse>[number]

/** The tokens of each paragraph, list, table ... of a text. */
function blocksOf(tokens: Token[]): Token[][] {
  const blocks: Token[][] = []
  let depth = 0
  for (const token of tokens) {
    if (depth === 0) blocks.push([])
    blocks.at(-1)!.push(token)
    depth += token.nesting
  }
  return blocks
}

const plain = new Set(
  (
    'text text_special inline softbreak hardbreak strong em s code_inline fence paragraph heading ' +
    'bullet_list ordered_list list_item table thead tbody tr th td blockquote hr'
  ).split(' '),
)
/** Nothing but what the renderer itself makes of plain text, which it escapes. */
const isPlain = ({ type, attrs, children }: Token): boolean =>
  plain.has(type.replace(/_(?:open|close)$/, '')) &&
  (attrs ?? []).every(
    ([name, value]) =>
      name === 'start' || (name === 'style' && /^text-align:(?:left|center|right)$/.test(String(value))),
  ) &&
  (children ?? []).every(isPlain)

function startOfLine(text: string, line: number) {
  let at = 0
  while (line-- > 0) at = text.indexOf('\n', at) + 1
  return at
}

/**
 * Renders a text that grows at its end. More text can only change the last block, so those before it keep
 * the very HTML that they had, and their elements stay as drawn.
 */
export function growingBlocks(clean: (html: string) => string, breaks = true) {
  const options = { ...renderer.options, breaks }
  let finishedText = ''
  let finished: string[] = []

  return (markdown: string): string[] => {
    const text = markdown.replace(/\r\n?/g, '\n')
    if (!text.startsWith(finishedText)) {
      finishedText = ''
      finished = []
    }
    const rest = text.slice(finishedText.length)
    const blocks = blocksOf(renderer.parse(rest, {}))
    const drawn = blocks.map(tokens => {
      const html = renderer.renderer.render(tokens, options, {})
      return tokens.every(isPlain) ? html : clean(html)
    })
    const last = blocks.at(-1)?.[0].map?.[0]
    if (blocks.length > 1 && last) {
      finished = [...finished, ...drawn.slice(0, -1)]
      finishedText += rest.slice(0, startOfLine(rest, last))
      return [...finished, drawn.at(-1)!]
    }
    return [...finished, ...drawn]
  }
}
