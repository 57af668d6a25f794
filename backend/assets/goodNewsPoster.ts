/**
 * Builds a portrait poster as one SVG string, painted in the order in which the parts are joined:
 * red ground, rays, gold frame, then the centred lines of text. News texts pass through escape on
 * their way into the markup, so a name with & or < can't break it.
 */
const escape = (text: string) => text.replace(/[<>&]/g, character => `&#${character.charCodeAt(0)};`)

const gold = '#ffe2a0'
const line = (y: number, size: number, text: string, more = '') =>
  `<text x="300" y="${y}" font-size="${size}" text-anchor="middle" fill="${gold}" ${more}>${escape(text)}</text>`
/**
 * 18 rays, 20 degrees apart, fill the circle of 360 around the point 300, 220.
 */
const rays = Array.from(
  { length: 18 },
  (_, at) =>
    `<path d="M300 220l-22-420h44z" fill="#fff" opacity=".05" transform="rotate(${at * 20} 300 220)"/>`,
).join('')

export const goodNewsPoster = (news: Record<'estate' | 'name' | 'deed' | 'house' | 'date', string>) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="840" viewBox="0 0 600 840" font-family="sans-serif">` +
  `<linearGradient id="red" x2="0" y2="1"><stop stop-color="#e5372c"/><stop offset="1" stop-color="#9d1215"/></linearGradient>` +
  `<rect width="600" height="840" fill="url(#red)"/>${rays}` +
  `<rect x="24" y="24" width="552" height="792" rx="16" fill="none" stroke="${gold}" stroke-width="2"/>` +
  line(104, 28, news.estate, 'letter-spacing="6"') +
  line(280, 150, '喜报', 'font-weight="700"') +
  `<path d="M150 350h110l40 16 40-16h110" fill="none" stroke="${gold}" stroke-width="3"/>` +
  line(450, 30, '热烈祝贺') +
  line(530, 60, news.name, 'font-weight="700"') +
  line(610, 34, news.deed) +
  line(662, 30, news.house) +
  line(770, 24, news.date) +
  '</svg>'
