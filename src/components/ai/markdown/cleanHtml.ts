/*
 * Reduces HTML to a fixed list of tags and attributes with DOMPurify and two hooks. The first hook
 * sees each attribute before it is kept: it rewrites media addresses and styles and drops values
 * that fail their check. The second runs once an element's attributes are filtered, so what it
 * adds, such as `loading` or `role`, needs no place in the list.
 */
import createPurifier from 'dompurify'

const tags =
  'a b blockquote br caption code col colgroup dd del details div dl dt em font h1 h2 h3 h4 h5 h6 hr i img ins ' +
  'kbd li mark ol p pre s small source span strike strong sub summary sup table tbody td tfoot th thead tr u ul video'
const attributes =
  'align alt colspan color controls dataset href md-click open poster rowspan src start style title type'
export const keptAttributes = attributes.split(' ')

const styles = new Set([
  'color',
  'background',
  'background-color',
  'font-weight',
  'font-style',
  'text-align',
  'text-decoration',
])
/**
 * Lets '16px' and 'rgb(1, 2, 3)' through, but not 'url(x)', whose bracket fits neither pattern.
 */
const isPlainValue = (value: string) =>
  /^[\w\s#%.,-]+$/.test(value) || /^(?:rgb|hsl)a?\([\d\s%.,/]+\)$/i.test(value)

/**
 * 'color: red; position: fixed' becomes 'color:red'. A second colon fills `more` and drops the
 * declaration.
 */
const cleanStyle = (style: string) =>
  style
    .split(';')
    .map(declaration => declaration.split(':').map(part => part.trim()))
    .filter(([name, value, more]) => styles.has(name.toLowerCase()) && value && !more && isPlainValue(value))
    .map(([name, value]) => `${name}:${value}`)
    .join(';')

/** Pictures and films load from secure addresses and from the app's own. */
function isMediaAddress(address: string) {
  try {
    // Relative addresses resolve against the page and so count as the app's own.
    const { protocol, origin } = new URL(address, location.href)
    return protocol === 'https:' || origin === location.origin
  } catch {
    return false
  }
}

/** Older answers name the insecure address of files that are there under the secure one, too. */
const secured = (address: string) =>
  address.startsWith(location.origin) ? address : address.replace(/^http:/i, 'https:')

/** A file id that is not resolved yet. The browser would request it as a relative path. */
const isFileLink = (address: string) => /^(?:hlv|resource)_file:/.test(address)

const isWebAddress = (address: string) => /^https?:\/\//i.test(address)

const checks: Record<string, (value: string) => boolean> = {
  src: isMediaAddress,
  poster: isMediaAddress,
  href: isWebAddress,
}

/**
 * An instance of its own keeps these hooks away from other users of DOMPurify.
 */
const purifier = createPurifier(window)

purifier.addHook('uponSanitizeAttribute', (_, attribute) => {
  const { attrName } = attribute
  // Picks `src` and `poster`. The rewrite must come before the check, or an `http:` picture would
  // be dropped instead of loaded over `https:`.
  if (checks[attrName] === isMediaAddress) attribute.attrValue = secured(attribute.attrValue)
  const { attrValue } = attribute
  if (attrName === 'style') {
    attribute.attrValue = cleanStyle(attrValue)
    attribute.keepAttr = Boolean(attribute.attrValue)
  } else if (Object.hasOwn(checks, attrName) && !checks[attrName](attrValue)) {
    attribute.keepAttr = false
  }
})

purifier.addHook('afterSanitizeAttributes', node => {
  if (node.nodeName === 'IMG') {
    if (!node.hasAttribute('src')) node.remove()
    else node.setAttribute('loading', 'lazy')
  }
  // A scheme can't contain an underscore, so 'hlv_file:1' parses as a relative path and passes
  // `isMediaAddress`. Its `src` goes only after the test for pictures without one, which leaves
  // the picture in place with its `alt` text.
  if (isFileLink(node.getAttribute('src') ?? '')) {
    node.removeAttribute('src')
    if (node.nodeName === 'IMG' && !node.getAttribute('alt')) node.setAttribute('alt', '图片')
  }
  if (node.nodeName === 'VIDEO') node.setAttribute('playsinline', '')
  if (node.hasAttribute('dataset')) {
    node.setAttribute('role', 'button')
    node.setAttribute('tabindex', '0')
  }
})

/** What people and models may bring into a page: formatting, colours, pictures, films and marked values. */
export const cleanHtml = (html: string, links: 'inert' | 'open' = 'inert'): string =>
  purifier.sanitize(html, {
    ALLOWED_TAGS: tags.split(' '),
    ALLOWED_ATTR: keptAttributes,
    FORBID_ATTR: links === 'inert' ? ['href'] : [],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })
