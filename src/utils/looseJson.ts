/** Reads what models write instead of JSON: a script's object with functions, comments, single quotes, bare keys. */

const closing: Record<string, string> = { '(': ')', '[': ']', '{': '}' }

/** Behind the string or comment that begins here; the same place when none does. */
function skipQuoted(text: string, at: number): number {
  const quote = text[at]
  if (quote === '"' || quote === "'" || quote === '`') {
    let end = at + 1
    // A backslash takes the next character with it, so an escaped quote doesn't end the string.
    // That step may pass the end of the text, hence the `Math.min` below.
    while (end < text.length && text[end] !== quote) end += text[end] === '\\' ? 2 : 1
    return Math.min(end + 1, text.length)
  }
  if (text.startsWith('//', at)) {
    const end = text.indexOf('\n', at)
    // Stops at the line break itself, not behind it.
    return end < 0 ? text.length : end
  }
  if (text.startsWith('/*', at)) {
    const end = text.indexOf('*/', at + 2)
    return end < 0 ? text.length : end + 2
  }
  return at
}

/** Walks on until a character of `stops` stands outside all brackets, strings and comments. */
function walk(text: string, at: number, stops: string): number {
  // An opening bracket starts a nested walk to its partner, so a comma in `f(a, b)` doesn't stop
  // the outer one. A bracket that is never closed leads to the end of the text.
  while (at < text.length) {
    const behind = skipQuoted(text, at)
    if (behind > at) at = behind
    else if (stops.includes(text[at])) return at
    else if (text[at] in closing) at = walk(text, at + 1, closing[text[at]]) + 1
    else at++
  }
  return text.length
}
const behindBracket = (text: string, at: number) =>
  Math.min(walk(text, at + 1, closing[text[at]]) + 1, text.length)

/**
 * Needs a pattern with the `y` flag, which matches at `at` and nowhere later. The result is the
 * place behind the match; an empty match gives `at` itself, which may be 0, so compare with
 * undefined where that can happen.
 */
function matchAt(pattern: RegExp, text: string, at: number): number | undefined {
  pattern.lastIndex = at
  return pattern.test(text) ? pattern.lastIndex : undefined
}

/**
 * The parameters are either a bracketed list or a single name. Without "=>" behind them it is no
 * function, so `(1 + 2)` and `true` give undefined.
 */
function behindArrowFunction(text: string, at: number): number | undefined {
  let next = matchAt(/(?:async\s*)?(?=\()/y, text, at)
  next = next === undefined ? matchAt(/(?:async\s+)?[A-Za-z_$][\w$]*/y, text, at) : behindBracket(text, next)
  next = next && matchAt(/\s*=>\s*/y, text, next)
  if (next === undefined) return undefined
  // A body without braces ends at the first comma or closing bracket that is its own: `x => f(x,
  // 1), b: 2` ends before `, b`.
  return text[next] === '{' ? behindBracket(text, next) : walk(text, next, ',}]')
}

function behindFunction(text: string, at: number): number | undefined {
  // Keeps names that merely end in "function", and members called so, from being taken for the
  // keyword.
  if (/[\w$.]/.test(text.charAt(at - 1))) return undefined
  const parameters = matchAt(/(?:async\s+)?function\b[^(]*(?=\()/y, text, at)
  const body = parameters && matchAt(/\s*(?=\{)/y, text, behindBracket(text, parameters))
  return body && behindBracket(text, body)
}

/** Every function value becomes `null`. */
export function stripFunctionValues(text: string): string {
  let kept = ''
  let at = 0
  while (at < text.length) {
    const quoted = skipQuoted(text, at)
    // Arrow functions are looked for only behind a colon: `{a: x => x + 1, b: 2}` becomes `{a:
    // null, b: 2}`. A `function` there is found in the next round, which begins at the value
    // because `end` skips the colon and its blanks.
    const value = text[at] === ':' ? matchAt(/:\s*/y, text, at)! : at
    const behind = value > at ? behindArrowFunction(text, value) : behindFunction(text, at)
    const end = quoted > at ? quoted : Math.max(value, at + 1)
    if (quoted === at && behind) {
      kept += `${text.slice(at, value)}null`
      at = behind
    } else {
      // Strings and comments are copied in one piece, so a colon or "function" inside them changes
      // nothing.
      kept += text.slice(at, end)
      at = end
    }
  }
  return kept
}

const escapes: Record<string, string> = { n: '\n', t: '\t', r: '\r', b: '\b', f: '\f' }
/**
 * Expects the quotes still in place. An escape that is not in the table stands for its own
 * character, so `\'` gives a plain quote.
 */
const unquote = (text: string) =>
  text
    .slice(1, -1)
    .replace(/\\(u[\da-f]{4}|[\s\S])/gi, (_, mark: string) =>
      mark.length > 1 ? String.fromCharCode(parseInt(mark.slice(1), 16)) : (escapes[mark] ?? mark),
    )

function bareValue(text: string): unknown {
  const plain = text.replace(/\/\/.*|\/\*[\s\S]*?\*\//g, '').trim()
  if (plain === 'true' || plain === 'false') return plain === 'true'
  // Names, calls and `undefined` become null. An empty text is tested first, because `Number('')`
  // would be 0.
  return plain && Number.isFinite(Number(plain)) ? Number(plain) : null
}

/** A record or list with single quotes, bare keys, comments and spare commas. Throws when it is none. */
export function readLooseJson(text: string): unknown {
  // The place reached so far, shared by the functions below: each starts reading here and leaves
  // it behind what it read.
  let at = 0
  const fail = () => {
    throw new SyntaxError(`unexpected "${text.slice(at, at + 12)}" at ${at}`)
  }
  function skipBlanks() {
    for (;;) {
      at = matchAt(/\s*/y, text, at) ?? at
      if (text[at] !== '/') return
      const behind = skipQuoted(text, at)
      // A slash that begins no comment must end the loop, which would otherwise go round forever.
      if (behind === at) return
      at = behind
    }
  }
  function quoted() {
    const start = at
    at = skipQuoted(text, at)
    return unquote(text.slice(start, at))
  }
  const isQuote = () => '"\'`'.includes(text[at] || ' ')

  function members(end: string, take: () => void) {
    // Looking for `end` again after a comma allows a spare one: `[1, 2,]` holds two values. In a
    // list that is never closed, `take` finds nothing to read and throws.
    for (at++, skipBlanks(); text[at] !== end; skipBlanks()) {
      take()
      skipBlanks()
      if (text[at] === ',') at++
      else if (text[at] !== end) fail()
    }
    at++
  }
  function value(): unknown {
    skipBlanks()
    if (text[at] === '[') {
      const list: unknown[] = []
      members(']', () => list.push(value()))
      return list
    }
    if (text[at] === '{') {
      const entries: [string, unknown][] = []
      members('}', () => {
        const start = at
        const key = isQuote() ? quoted() : text.slice(start, (at = matchAt(/[\w$-]+/y, text, at) ?? fail()!))
        skipBlanks()
        if (text[at++] !== ':') fail()
        entries.push([key, value()])
      })
      // When a key comes twice, the last value wins.
      return Object.fromEntries(entries)
    }
    if (isQuote()) return quoted()
    const start = at
    // `new Date(2020, 1)` is one value, as its comma stands in brackets, and becomes null.
    at = walk(text, at, ',}]')
    // Nothing was read, as in `{a: , b: 1}`, so the value is missing.
    return at === start ? fail() : bareValue(text.slice(start, at))
  }

  skipBlanks()
  if (text[at] !== '{' && text[at] !== '[') fail()
  const result = value()
  skipBlanks()
  // Blanks and comments may follow the record; other text makes the whole reading fail.
  if (at < text.length) fail()
  return result
}
