/*
 * Serves the web addresses that the app loads or opens: images, sounds, films, documents, sample
 * pages and short links. The oss handler chooses by the ending of the path: sounds and films come
 * from fixed files, images from a drawing, and anything else becomes a document page. Short links
 * live in one kept map from code to full address, which both create routes fill and the redirect
 * reads.
 */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { documentPage, formPage, samplePage, htmlResponse } from '#backend/assets/webPages'
import { serveFile } from '#backend/server/files'
import { keep } from '#backend/server/kept'
import { draw } from '#backend/assets/pictures'
import { type Call, defineService, refuse } from '#backend/server/service'

const sample = ({ request }: { request: Request }) => htmlResponse(samplePage(new URL(request.url)))

const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=3600' }

/** Of the image host's processing steps only the fixed size matters here: posters are laid out by it. */
function resized(drawing: string, process = '') {
  // A step m_fixed,h_200,w_300 gives height 200 and width 300; without a match both stay undefined
  // and the drawing is returned as it is.
  const [, height, width] = /m_fixed,h_(\d+),w_(\d+)/.exec(process) ?? []
  if (!width) return drawing
  // With slice the drawing is scaled until it covers the whole size and the overhang is cut off,
  // instead of leaving margins.
  const size = `<svg width="${width}" height="${height}" preserveAspectRatio="xMidYMid slice"`
  // Only the first svg tag is changed, and its old width and height go first, since an attribute
  // given twice makes the SVG invalid.
  return drawing.replace(/<svg[^>]*/, tag =>
    tag.replace(/ (?:width|height)="[^"]*"/g, '').replace('<svg', size),
  )
}

const links = keep('short links', () => new Map<string, string>())

function shorten({ body, origin }: Call) {
  const url = URL.canParse(body.url) ? new URL(body.url) : refuse('400', '链接无效')
  if (!/^https?:$/.test(url.protocol)) refuse('400', '链接无效')
  // Addresses are compared in their normalised form, and one that is already known keeps its
  // earlier code.
  const known = [...links].find(([, long]) => long === url.href)?.[0]
  // 46656 is 36 cubed, so the first code is 1000 and the next 1001. Counting by size gives a fresh
  // code as long as no link is removed from the map.
  const code = known ?? (links.size + 46656).toString(36)
  links.set(code, url.href)
  return { shortUrl: `${origin}/shorturl/${code}` }
}

export default defineService({
  'GET /oss/*': ({ request, query }) => {
    const path = decodeURIComponent(new URL(request.url).pathname.slice('/oss/'.length))
    if (path.endsWith('.mp3'))
      return serveFile(join(import.meta.dirname, '../../assets/sounds/quiet.mp3'), 'quiet.mp3', request)
    // A film address that asks for a snapshot is used as a picture, so it gets a drawing instead
    // of the film.
    if (path.endsWith('.mp4'))
      return query['x-oss-process']?.startsWith('video/snapshot')
        ? new Response(draw('estate'), { headers })
        : serveFile(join(import.meta.dirname, '../../assets/films/sales-office.mp4'), 'tour.mp4', request)
    if (!/\.(?:png|jpe?g|gif|webp|svg)$/i.test(path))
      return htmlResponse(documentPage(path.split('/').at(-1)!))
    // A drawing of one's own lies under the same path, as SVG.
    const own = join(import.meta.dirname, '../../assets/oss', join('/', path).replace(/\.\w+$/, '.svg'))
    const drawing = existsSync(own) ? readFileSync(own, 'utf8') : draw(path)
    return new Response(resized(drawing, query['x-oss-process']), { headers })
  },
  'GET /web/docs/:name': ({ params }) => htmlResponse(documentPage(params.name)),
  'GET /web/conversion-form': () => htmlResponse(formPage()),
  'GET /web/*': sample,
  'GET /web-flow-h5/*': sample,
  'GET /edu-h5/testList': sample,

  'GET /saas/v2/dict/:key': () => [],
  'POST /shorturl/create': shorten,
  'POST /api/v3/short-url': shorten,
  'GET /shorturl/:code': ({ params }) => {
    const url = links.get(params.code)
    return url ? Response.redirect(url, 302) : new Response('链接已失效', { status: 404 })
  },
})
