/*
 * Builds small SVG pictures as text and picks one for a requested path. The helpers at the top
 * return fragments of markup, which svg() wraps in a root element, and the later ones combine such
 * fragments into scenes, icons, faces and medals. Fixed drawings are made once, when the module
 * loads; a numbered avatar is made on request, because it depends on the person. draw() walks the
 * table of patterns from the top and takes the first that fits, so the table's order decides
 * between overlapping words.
 */
import { people } from '../world/people'

/** Drawings for the paths of the static-file host, chosen by the words in them; a path without its own gets a neutral one. */
const blue = '#0c5eff'
const mid = '#8fb4ff'
const soft = '#dfe9ff'
const pale = '#f0f5ff'
const ink = '#1d2541'
const grey = '#c6cedb'

/**
 * The namespace is needed for the text to work as an image file of its own. The root's fill of
 * none is inherited, so a part shows no surface unless it names a fill.
 */
const svg = (width: number, height: number, inner: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" fill="none">${inner}</svg>`
/**
 * r rounds the corners, and half the side makes a circle, as the 96 by 96 avatars do with 48. more
 * takes ready attributes, such as a stroke, and goes into the tag unchanged.
 */
const box = (x: number, y: number, w: number, h: number, fill: string, r = 0, more = '') =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${fill}" ${more}/>`
const disc = (x: number, y: number, r: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"/>`
/**
 * Sets no fill and relies on the root's none; with a fill, an open path such as an arrow would
 * turn into a solid shape.
 */
const line = (d: string, color = blue, width = 4) =>
  `<path d="${d}" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
const shape = (d: string, fill: string) => `<path d="${d}" fill="${fill}"/>`

/** A quiet scene on which the thing of an empty page stands. */
const scene = (inner: string) =>
  svg(
    240,
    180,
    `<ellipse cx="120" cy="152" rx="84" ry="12" fill="${pale}"/>${disc(52, 62, 5, soft)}${disc(196, 46, 7, soft)}${disc(184, 108, 3, mid)}${inner}`,
  )
/**
 * The sheet of paper that the search and the empty drawings share. They paint their own parts
 * after it, so those cover its lower half.
 */
const sheet =
  box(76, 34, 88, 112, '#fff', 10, `stroke="${soft}" stroke-width="3"`) +
  box(90, 52, 42, 7, soft, 3) +
  box(90, 68, 60, 7, pale, 3)

const icon = (inner: string) => svg(48, 48, inner)

/**
 * Paints from back to front: long hair, shoulders, neck, head, and the fringe last, so that it
 * lies over the forehead. The ground is already round, but the white shoulders reach the bottom
 * edge of the square, so the clip path trims them to the same circle.
 */
const face = (hair: string, ground: string, long: boolean) =>
  svg(
    96,
    96,
    `${box(0, 0, 96, 96, ground, 48)}<clipPath id="a"><rect width="96" height="96" rx="48"/></clipPath><g clip-path="url(#a)">` +
      (long ? shape('M26 44a22 24 0 0 1 44 0v26H26z', hair) : '') +
      shape('M14 96c2-20 16-26 34-26s32 6 34 26z', '#fff') +
      box(41, 56, 14, 18, '#f3cdb4', 7) +
      disc(48, 43, 17, '#f8dcc8') +
      shape(
        long
          ? 'M30 42c0-14 8-20 18-20s18 6 18 20c-8-2-14-6-18-12-4 6-10 10-18 12z'
          : 'M30 40c-1-13 7-20 18-20s19 7 18 20c-4-7-10-9-18-9s-14 2-18 9z',
        hair,
      ) +
      '</g>',
  )

const hues = [216, 262, 28, 190, 338, 174, 152]
/**
 * The seed picks the hue by its remainder, so one person keeps one colour: seed 9 gives 9 % 7 = 2,
 * hue 28. It must be a whole number from 0 up, or the lookup finds no hue. The name is drawn at a
 * size that suits a single character.
 */
function initial(name: string, seed: number) {
  const hue = hues[seed % hues.length]
  return svg(
    96,
    96,
    `<linearGradient id="g" x2="1" y2="1"><stop stop-color="hsl(${hue} 72% 70%)"/><stop offset="1" stop-color="hsl(${hue} 64% 48%)"/></linearGradient>` +
      box(0, 0, 96, 96, 'url(#g)', 48) +
      `<text x="48" y="61" text-anchor="middle" font-size="38" font-weight="600" fill="#fff" font-family="PingFang SC,Noto Sans CJK SC,Noto Sans SC,sans-serif">${name}</text>`,
  )
}

/**
 * Lays out windows row by row, 16 apart both ways, with x and y as the corner of the first. With
 * three columns, number 4 lands in column 1 of row 1. Its colour follows from its number: 4 * 7 %
 * 5 = 3 is warm, while 3 * 7 % 5 = 1 is white. Two in five are warm, and the pattern is the same
 * on every load.
 */
const windows = (x: number, y: number, columns: number, rows: number) =>
  Array.from({ length: columns * rows }, (_, at) =>
    box(
      x + (at % columns) * 16,
      y + Math.floor(at / columns) * 16,
      8,
      9,
      (at * 7) % 5 < 3 ? '#fff' : '#ffe2a8',
      2,
    ),
  ).join('')
/**
 * Painted from the sky forwards: pale blocks, the nearer towers with their windows, then the green
 * ground, which hides the feet of the buildings, and the trees. Windows aren't clipped to their
 * tower, so a changed size needs a changed grid: the tower at 196 ends at 328, and its seven
 * columns from 212 end at 212 + 6 * 16 + 8 = 316.
 */
const houses = svg(
  750,
  420,
  `<linearGradient id="s" x2="0" y2="1"><stop stop-color="#cfe0ff"/><stop offset="1" stop-color="#f4f8ff"/></linearGradient>${box(0, 0, 750, 420, 'url(#s)')}` +
    disc(612, 92, 36, '#fff4d6') +
    box(70, 190, 110, 190, '#b9cffb') +
    box(590, 170, 100, 210, '#b9cffb') +
    box(196, 96, 132, 284, '#7fa6f7', 6) +
    windows(212, 118, 7, 14) +
    box(420, 130, 148, 250, '#93b5f9', 6) +
    windows(436, 152, 8, 12) +
    box(344, 220, 60, 160, '#a9c3fb', 4) +
    windows(352, 238, 3, 8) +
    shape('M0 372c120-26 240-22 370-8s260 10 380-12v68H0z', '#9ed3b5') +
    [130, 372, 590, 676]
      .map((x, at) => box(x - 2, 344, 5, 34, '#6f8f7f') + disc(x, 334 - (at % 2) * 6, 20, '#6dbb8f'))
      .join(''),
)

/**
 * A head and shoulders in the colour of the role. The sign comes last because it lies on the
 * chest, which would cover it otherwise.
 */
const role = (color: string, sign: string) =>
  svg(
    160,
    160,
    box(0, 0, 160, 160, pale, 80) +
      disc(80, 62, 26, color) +
      shape('M32 150c4-34 24-46 48-46s44 12 48 46z', color) +
      sign,
  )

/**
 * The inner disc is 3 smaller in radius than the edge under it, and that difference is the visible
 * rim. The ribbons come first, so the disc overlaps their ends.
 */
const medal = (color: string, edge: string, place: string) =>
  icon(
    shape('M14 4h8l4 14-8 4zM34 4h-8l-4 14 8 4z', mid) +
      disc(24, 30, 14, edge) +
      disc(24, 30, 11, color) +
      `<text x="24" y="35" text-anchor="middle" font-size="14" font-weight="700" fill="#fff" font-family="sans-serif">${place}</text>`,
  )

/**
 * A generic list screen. The cards are 132 apart and 116 high, which leaves gaps of 16, and their
 * middle bar shrinks from 180 to 120 in steps of 20 so that the rows look like different texts.
 */
const phone = svg(
  300,
  600,
  box(0, 0, 300, 600, '#f5f6fa', 24) +
    box(20, 40, 110, 18, ink, 6) +
    [84, 216, 348, 480]
      .map(
        (y, at) =>
          box(16, y, 268, 116, '#fff', 14) +
          box(34, y + 20, 76, 12, ink, 5) +
          box(34, y + 46, 180 - at * 20, 9, grey, 4) +
          box(34, y + 66, 130, 9, soft, 4) +
          box(214, y + 18, 52, 18, pale, 9),
      )
      .join(''),
)

/** A badge with its QR code, and a phone that scans it. */
const badgeBinding = scene(
  box(40, 74, 92, 48, ink, 10) +
    box(70, 66, 32, 10, grey, 4) +
    disc(54, 88, 3, '#3ddc84') +
    line('M52 104v6M59 100v14M66 103v8M73 98v16M80 104v6', mid, 3) +
    box(94, 84, 28, 28, '#fff', 4) +
    box(98, 88, 8, 8, ink, 1) +
    box(110, 88, 8, 8, ink, 1) +
    box(98, 100, 8, 8, ink, 1) +
    box(112, 102, 6, 6, ink, 1) +
    line('M139 90q5 8 0 16M146 84q9 14 0 28', mid, 3) +
    box(158, 42, 56, 106, '#fff', 10, `stroke="${blue}" stroke-width="4"`) +
    box(178, 49, 16, 4, soft, 2) +
    line('M170 86v-8h8M202 86v-8h-8M170 102v8h8M202 102v8h-8', blue, 3) +
    line('M174 94h24', mid, 3) +
    box(170, 126, 32, 9, blue, 4),
)

/**
 * The first match wins, so a narrow pattern must stand before a wider one that also fits.
 * bind-card would otherwise get the houses through card, null-defeat the crossed-out microphone
 * through defeat, not-voice the sound wave through voice, and avatar/assistant an initial. A value
 * is finished SVG, or a function of the path where the picture depends on it. Patterns without the
 * i flag match lower case alone.
 */
const drawings: [RegExp, string | ((path: string) => string)][] = [
  [/bind-card/, badgeBinding],
  [/face-(?:man|boy)/i, face('#2d3656', '#dbe8ff', false)],
  [/face-(?:girl|woman)/i, face('#5a3b33', '#ffe6ea', true)],
  [
    /face-|avatar-default|img-head/i,
    svg(
      96,
      96,
      box(0, 0, 96, 96, '#e4e9f2', 48) +
        disc(48, 38, 16, '#fff') +
        shape('M18 84c3-20 14-26 30-26s27 6 30 26a48 48 0 0 1-60 0z', '#fff'),
    ),
  ],
  [
    /avatar\/assistant/,
    svg(
      96,
      96,
      box(0, 0, 96, 96, '#7a55f6', 48) +
        box(24, 32, 48, 36, '#fff', 14) +
        disc(38, 50, 5, '#7a55f6') +
        disc(58, 50, 5, '#7a55f6') +
        line('M48 32v-10', '#fff'),
    ),
  ],
  [
    /avatar\//,
    path => {
      // The number after avatar/ is the person's id and also the seed of the colour: avatar/12.png
      // looks up 12 and gets hue 174, as 12 % 7 = 5.
      const id = /avatar\/(\d+)/.exec(path)?.[1] ?? ''
      // Spreading splits the name by code points, so a rare character that takes two UTF-16 units
      // isn't cut in half. A person who isn't found gets 客.
      return initial([...(people.find(id)?.name ?? '客')][0], Number(id) || 0)
    },
  ],
  [
    /entrance-(?:reception|user)/,
    icon(
      disc(21, 16, 8, blue) +
        shape('M5 42c2-11 8-15 16-15s14 4 16 15z', mid) +
        line('M38 14v12M32 20h12', blue, 4),
    ),
  ],
  [/entrance-clue/, icon(box(9, 7, 30, 34, mid, 6) + line('M16 18h16M16 26h16M16 34h9', '#fff', 3))],
  [
    /entrance-group/,
    icon(
      disc(16, 18, 7, mid) +
        disc(32, 18, 7, blue) +
        shape('M4 40c2-10 6-13 12-13s8 2 10 6c2-4 4-6 8-6 6 0 9 3 10 13z', mid),
    ),
  ],
  [
    /person-robot/,
    icon(
      disc(15, 16, 7, blue) +
        shape('M3 40c1-10 5-14 12-14s11 4 12 14z', blue) +
        box(28, 16, 17, 14, '#e5402f', 4) +
        line('M36 16v-6', '#e5402f', 3),
    ),
  ],
  [
    /customer-(?:start|pull)/,
    scene(
      disc(120, 66, 22, mid) +
        shape('M76 146c4-34 20-48 44-48s40 14 44 48z', blue) +
        disc(170, 84, 14, soft) +
        disc(70, 84, 14, soft),
    ),
  ],
  [/role\/xsjl/, role(blue, shape('M72 108h16l-4 26-4 6-4-6z', '#fff'))],
  [/role\/tdjl/, role('#7a55f6', shape('M72 108h16l-4 26-4 6-4-6z', '#fff'))],
  [/role\/zky/, role('#04a85a', box(60, 124, 40, 12, '#fff', 6))],
  [/role\//, role('#5b8cff', box(92, 118, 20, 14, '#fff', 3))],
  [
    /logo\/lanyue/,
    svg(
      160,
      160,
      box(0, 0, 160, 160, '#fdf0f3', 32) +
        shape('M80 34c22 24 34 40 34 58a34 34 0 0 1-68 0c0-18 12-34 34-58z', '#e58aa0'),
    ),
  ],
  [
    /logo/i,
    svg(160, 160, box(0, 0, 160, 160, blue, 32) + shape('M34 118V70l30-22v70zM72 118V40l54 30v48z', '#fff')),
  ],
  [
    /privilege|no-?auth|expired|lock/i,
    scene(
      box(84, 74, 72, 60, mid, 12) +
        line('M98 74V60a22 22 0 0 1 44 0v14', mid, 9) +
        disc(120, 100, 8, '#fff') +
        box(117, 102, 6, 16, '#fff', 3),
    ),
  ],
  [
    /null-defeat/,
    scene(
      shape('M74 122a24 24 0 0 1 4-47 38 38 0 0 1 72-6 28 28 0 0 1 12 53z', soft) +
        line('M106 84l28 28M134 84l-28 28', blue, 7),
    ),
  ],
  [
    /damage|not-voice|defeat|mute|no-?audio/i,
    scene(
      box(102, 40, 36, 62, mid, 18) +
        line('M88 84a32 32 0 0 0 64 0M120 116v20M102 138h36', mid, 7) +
        line('M78 44l84 84', '#fff', 12) +
        line('M78 44l84 84', blue, 6),
    ),
  ],
  [
    /search|inquiry/i,
    scene(
      sheet +
        `<circle cx="146" cy="112" r="22" stroke="${blue}" stroke-width="8" fill="#fff"/>` +
        line('M162 128l18 18', blue, 9),
    ),
  ],
  [
    /null|no-?data|empty|no-tenants/i,
    scene(
      sheet +
        box(90, 84, 48, 7, pale, 3) +
        box(90, 100, 54, 7, pale, 3) +
        shape('M60 106l20-16h80l20 16v34a8 8 0 0 1-8 8H68a8 8 0 0 1-8-8z', soft) +
        shape('M60 106h36l6 12h36l6-12h36v34a8 8 0 0 1-8 8H68a8 8 0 0 1-8-8z', mid),
    ),
  ],
  [/(?:1st|first|rank-?1|no\.?1)\b/i, medal('#f7b500', '#ffe08a', '1')],
  [/(?:2nd|second|rank-?2|no\.?2)\b/i, medal('#98a7bd', '#d5deea', '2')],
  [/(?:3rd|third|rank-?3|no\.?3)\b/i, medal('#cf8a55', '#f0cfb4', '3')],
  [
    /wechat|weixin/i,
    icon(
      disc(24, 24, 24, '#22b357') +
        shape('M20 12c-7 0-12 4-12 10 0 3 2 6 4 7l-1 4 5-2 4 1c-1-8 5-13 12-13-1-4-6-7-12-7z', '#fff') +
        shape('M31 21c-6 0-10 4-10 8s4 8 10 8l4-1 4 2-1-4c2-1 3-3 3-5 0-4-4-8-10-8z', '#d9f5e3'),
    ),
  ],
  [
    /copy/i,
    icon(
      disc(24, 24, 24, soft) +
        box(14, 12, 16, 20, mid, 3) +
        box(19, 17, 16, 20, '#fff', 3, `stroke="${blue}" stroke-width="2.5"`),
    ),
  ],
  [
    /pdf/i,
    icon(
      box(8, 3, 32, 42, '#e5402f', 6) +
        `<text x="24" y="30" text-anchor="middle" font-size="12" font-weight="700" fill="#fff" font-family="sans-serif">PDF</text>`,
    ),
  ],
  [
    /wave|voice|sound|audio/i,
    svg(
      240,
      120,
      [18, 40, 66, 92, 58, 30, 74, 100, 62, 36, 20]
        .map((h, at) => box(24 + at * 18, 60 - h / 2, 9, h, at % 3 ? mid : blue, 5))
        .join(''),
    ),
  ],
  [/refresh|loading|reanaly/i, icon(line('M38 20a15 15 0 1 0 1 10M39 10v10H29', blue, 4))],
  [/arrow|right\b/i, icon(line('M18 12l12 12-12 12', '#959faa', 4))],
  [/close|cancel/i, icon(line('M14 14l20 20M34 14L14 34', '#6b7481', 4))],
  [
    /location|map/i,
    icon(
      shape('M24 4c9 0 15 7 15 15 0 11-15 25-15 25S9 30 9 19C9 11 15 4 24 4z', blue) +
        disc(24, 19, 6, '#fff'),
    ),
  ],
  [
    /risk|warn/i,
    icon(shape('M24 5l21 37H3z', '#e08700') + box(22, 18, 4, 13, '#fff', 2) + disc(24, 36, 2.4, '#fff')),
  ],
  [/guide|v432|Frame/i, phone],
  [
    /tenant|org\b/i,
    icon(
      box(10, 6, 28, 38, mid, 4) +
        [14, 22, 30].map(y => box(16, y, 5, 4, '#fff', 1) + box(27, y, 5, 4, '#fff', 1)).join(''),
    ),
  ],
  [
    /bg|background|banner/i,
    svg(
      750,
      420,
      `<linearGradient id="b" x2="1" y2="1"><stop stop-color="#dbe7ff"/><stop offset="1" stop-color="#f4f0ff"/></linearGradient>${box(0, 0, 750, 420, 'url(#b)')}${disc(640, 70, 120, '#ffffff55')}${disc(90, 380, 160, '#ffffff44')}`,
    ),
  ],
  [/house|estate|building|poster|sand|project|card|share|cover/i, houses],
]

/**
 * The fallback for a path that no pattern fits, so that draw() returns a picture for an unknown
 * file too.
 */
const neutral = svg(
  240,
  180,
  box(0, 0, 240, 180, '#eef2f9', 12) +
    disc(88, 68, 13, '#fff') +
    shape('M40 142l46-44 26 22 38-42 50 64z', '#d3ddee'),
)

/**
 * Returns SVG text whatever the extension of the path. For example, /img/rank-1.png passes the
 * earlier patterns and gets the gold medal, but rank-10 doesn't, since the medal patterns want a
 * word boundary after the digit. The patterns carry no g flag, so test() keeps no position between
 * calls and the table can be shared.
 */
export function draw(path: string) {
  const found = drawings.find(([words]) => words.test(path))?.[1] ?? neutral
  return typeof found === 'string' ? found : found(path)
}
