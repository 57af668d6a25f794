/** Rejects what iOS 16.0 or Android WebView 105 lacks and the build cannot rewrite. Needs no type information. */
const methods = {
  toSorted: '[...list].sort()',
  toReversed: '[...list].reverse()',
  toSpliced: 'a copy with splice()',
  with: 'map()',
  union: 'new Set([...a, ...b])',
  intersection: 'filter()',
  difference: 'filter()',
  symmetricDifference: 'filter()',
  isSubsetOf: 'every()',
  isSupersetOf: 'every()',
  isDisjointFrom: 'every()',
  isWellFormed: 'a regular expression',
  toWellFormed: 'a regular expression',
  checkVisibility: 'getClientRects()',
  showPopover: 'Sheet or Dialog',
  startViewTransition: 'a CSS transition',
}
/**
 * The keys are matched against the receiver and method as written in the call, such as
 * Object.groupBy.
 */
const statics = {
  'AbortSignal.any': 'an AbortController that listens to each signal',
  'Array.fromAsync': 'for await',
  'Map.groupBy': 'a loop',
  'Object.groupBy': 'a loop',
  'Promise.try': 'an async function',
  'Promise.withResolvers': 'new Promise()',
  'RegExp.escape': 'replace()',
  'Response.json': 'new Response()',
  'URL.canParse': 'new URL() with try',
  'URL.parse': 'new URL() with try',
}
const constructors = ['OffscreenCanvas', 'CompressionStream', 'DecompressionStream']
const iterators = /^(keys|values|entries|matchAll)$/
/**
 * These names also exist on arrays, so they are reported just when called directly on the result
 * of one of the iterator methods above.
 */
const iteratorHelpers = /^(map|filter|find|some|every|reduce|flatMap|forEach|take|drop|toArray)$/
/** Their `keys()` and kin return arrays. */
const arraySources = ['Object', 'storage', 'store']

const styles = [
  [/\b(?:color-mix|light-dark|oklch|oklab|lch|lab)\(|\b(?:rgb|hsl)\(from\b/g, 'a token, or rgb(… / 20%)'],
  [/@starting-style|@scope\b|\bsubgrid\b/g, 'plain rules'],
]
/**
 * Matches a declaration such as "height: 100dvh" or "margin: 1lh" and captures its property; 100vh
 * doesn't match. Excluding ; and braces keeps the match within one declaration.
 */
const newUnit = /([\w-]+)\s*:[^;{}]*?\d(?:[dsl]v[hw]|r?lh)\b/g
/**
 * Named groups, written (?<name>, don't match.
 */
const lookbehind = /\(\?<[=!]/

/**
 * The offset is where the text begins in the file, so that a match's index can be turned into a
 * position there.
 */
function checkStyles(text, offset, report) {
  for (const [pattern, instead] of styles)
    for (const match of text.matchAll(pattern)) report(offset + match.index, match[0], instead)
  for (const { 0: declaration, 1: property, index } of text.matchAll(newUnit)) {
    const before = text.slice(0, index)
    // Looks back to the nearest opening brace: in "{ height: 100vh; height: 100dvh }" the first
    // height is the fallback for the second.
    const block = before.slice(before.lastIndexOf('{'))
    // A custom property accepts any value, so an earlier declaration is no fallback for it.
    const hasFallback = !property.startsWith('--') && new RegExp(`[{;\\s]${property}\\s*:`).test(block)
    const isGuarded = /@supports\s*\($|@supports[^{]*\{[^}]*$/.test(before)
    if (!hasFallback && !isGuarded) report(offset + index, declaration, 'a fallback declaration before it')
  }
}

export default {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const { sourceCode, filename } = context
    const report = (index, what, instead) =>
      context.report({
        loc: sourceCode.getLocFromIndex(index),
        message: `"${what}" fails on iOS 16.0 or Android WebView 105: use ${instead}.`,
      })
    // Tests the raw source of strings and templates too, which catches patterns that are passed to
    // RegExp as text.
    const checkPattern = (node, text) =>
      lookbehind.test(text) && report(node.range[0], 'lookbehind', 'a capturing group or \\b')

    const visitor = {
      Literal(node) {
        checkPattern(node, node.raw)
        if (node.regex?.flags.includes('v')) report(node.range[0], 'the flag v', 'the flag u')
      },
      TemplateElement: node => checkPattern(node, node.value.raw),
      NewExpression: ({ callee }) =>
        constructors.includes(callee.name) && report(callee.range[0], callee.name, 'a canvas or a library'),
      'CallExpression > MemberExpression.callee'({ object, property, computed }) {
        // In list[name]() the name is a variable, which says nothing about the method called.
        if (computed) return
        const at = property.range[0]
        const name = `${object.name}.${property.name}`
        if (Object.hasOwn(statics, name)) return report(at, name, statics[name])
        // Object.hasOwn matters here: a plain lookup would find inherited members and report calls
        // such as value.toString().
        if (Object.hasOwn(methods, property.name)) return report(at, property.name, methods[property.name])
        // For map.keys().filter(…) the source is map.keys, which is reported;
        // Object.keys(map).filter(…) passes. Without a source the second test sees '' and fails,
        // so source.object isn't reached.
        const source = object.type === 'CallExpression' ? object.callee : undefined
        if (
          iteratorHelpers.test(property.name) &&
          iterators.test(source?.property?.name ?? '') &&
          !arraySources.includes(source.object.name)
        )
          report(at, `${property.name} on an iterator`, '[...iterator]')
      },
    }
    const script = {
      ...visitor,
      // Styles are searched as text from the script visitor alone, so they are checked once per
      // file and not again for the template.
      Program() {
        const blocks = filename.endsWith('.css') ? /^[^]*$/g : /<style\b[^]*?<\/style>|\s:?style="[^"]*"/g
        // Comments become spaces of the same length: their contents are ignored, while the
        // positions after them stay right.
        for (const { 0: block, index } of sourceCode.text.matchAll(blocks))
          checkStyles(
            block.replace(/\/\*[^]*?\*\//g, comment => ' '.repeat(comment.length)),
            index,
            report,
          )
      },
    }
    // With a parser that offers template visitors, as the one for Vue does, the first visitor
    // walks the template and the second the script. Otherwise the script's is enough.
    return sourceCode.parserServices?.defineTemplateBodyVisitor?.(visitor, script) ?? script
  },
}

/** Lets the rule read a style sheet: it needs the text only. */
export const textParser = {
  meta: { name: 'text' },
  // An empty program with the fields ESLint expects of a parser: no node visitors but Program run,
  // and that one reads the source text.
  parse: text => ({
    type: 'Program',
    body: [],
    tokens: [],
    comments: [],
    range: [0, text.length],
    loc: { start: { line: 1, column: 0 }, end: { line: 1, column: 0 } },
  }),
}
