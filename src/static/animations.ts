/** The app's own small animations, as records of the Lottie format. */

type Value = number | number[]
type Frame = readonly [time: number, value: Value]
type Property = object

/**
 * Keyframes hold their value as an array, so a lone number is wrapped and an array stays flat: 70
 * gives [70], [100, 50] keeps its shape.
 */
const listed = (value: Value) => [value].flat()
const still = (value: Value): Property => ({ a: 0, k: value })

/** A property that goes through its frames with ease. */
const moving = (...frames: Frame[]): Property => ({
  a: 1,
  k: frames.map(([t, value], index) =>
    index === frames.length - 1
      ? { t, s: listed(value) }
      : { t, s: listed(value), o: { x: [0.333], y: [0] }, i: { x: [0.667], y: [1] } },
  ),
})

/**
 * Channels run from 0 to 1, with an opaque alpha added at the end: '#0C5EFF' gives 12/255, 94/255
 * and 255/255, so about [0.047, 0.369, 1, 1]. All six digits are needed; a three-digit form would
 * yield NaN.
 */
const colour = (hex: string) =>
  still([1, 3, 5].map(at => parseInt(hex.slice(at, at + 2), 16) / 255).concat(1))
const fill = (hex: string) => ({ ty: 'fl', c: colour(hex), o: still(100), r: 1 })
const stroke = (hex: string, width: number | Property) => ({
  ty: 'st',
  c: colour(hex),
  o: still(100),
  w: typeof width === 'number' ? still(width) : width,
  lc: 2,
  lj: 2,
})
const ellipse = (width: number, height = width, at: Value = [0, 0]) => ({
  ty: 'el',
  p: still(at),
  s: still([width, height]),
})
/**
 * `at` is the centre. A bar 50 high at [0, -25] runs from y -50 to 0, so scaling the layer
 * stretches it upwards from its foot.
 */
const box = (width: number, height: number, radius: number, at: Value = [0, 0]) => ({
  ty: 'rc',
  p: still(at),
  s: still([width, height]),
  r: still(radius),
})
/**
 * Each point may carry two handles, given relative to the point itself: one for the curve coming
 * in, one for the curve going out. Left out they are [0, 0], which makes a straight side between
 * two such points.
 */
const outline = (
  points: [x: number, y: number, inX?: number, inY?: number, outX?: number, outY?: number][],
) => ({
  ty: 'sh',
  ks: still({
    c: true,
    v: points.map(([x, y]) => [x, y]),
    i: points.map(([, , x = 0, y = 0]) => [x, y]),
    o: points.map(([, , , , x = 0, y = 0]) => [x, y]),
  } as unknown as Value),
})

interface Motion {
  at: Value
  /**
   * The point of the layer's own space that lands on `at`; scaling and turning pivot on it.
   */
  anchor?: Value
  opacity?: Property
  scale?: Property
  turn?: Property
  from?: number
  /**
   * The first frame on which the layer is gone; `animation` cuts it to its own end.
   */
  to?: number
}

const layer = (
  name: string,
  shapes: object[],
  { at, anchor = [0, 0], opacity, scale, turn, from, to }: Motion,
) => ({
  ty: 4,
  nm: name,
  ks: {
    p: still(at),
    a: still(anchor),
    o: opacity ?? still(100),
    s: scale ?? still([100, 100]),
    r: turn ?? still(0),
  },
  shapes: [
    {
      ty: 'gr',
      it: [
        ...shapes,
        { ty: 'tr', p: still([0, 0]), a: still([0, 0]), s: still([100, 100]), r: still(0), o: still(100) },
      ],
    },
  ],
  ip: from ?? 0,
  op: to ?? 10_000,
  st: 0,
})

type Layer = ReturnType<typeof layer>
/**
 * Numbers the layers from 1 in the order given, the first lying on top, and cuts each to the
 * animation's end. A layer without `to` ends at 10,000, so in a 30-frame animation it ends at 30.
 */
const animation = (nm: string, w: number, h: number, fr: number, op: number, layers: Layer[]) => ({
  v: '5.7.1',
  nm,
  w,
  h,
  fr,
  ip: 0,
  op,
  ddd: 0,
  assets: [],
  markers: [],
  layers: layers.map((one, index) => ({ ...one, ind: index + 1, op: Math.min(one.op, op) })),
})

/** A ring that pulses outwards once, round a dot of 126 × 126. */
function pulsingRing(name: string, hex: string, rate: number, end: number) {
  // Grown to 124 %, the ring with its 4 wide stroke measures 130 × 1.24 = 161.2, just inside the
  // 162 picture.
  const ring = [ellipse(126), stroke(hex, 4)]
  return animation(name, 162, 162, rate, end, [
    layer('ring 3', ring, {
      at: [81, 81],
      opacity: moving([2, 100], [8, 0]),
      scale: moving([2, [100, 100]], [8, [124, 124]]),
    }),
    layer('ring 2', ring, { at: [81, 81] }),
    layer('ring 1', ring, { at: [81, 81], from: 1, to: 2 }),
  ])
}

export const ringAnimations = {
  green: pulsingRing('icon 1', '#2D9B62', 8, 9),
  orange: pulsingRing('icon 2', '#FF9E0D', 8, 9),
  red: pulsingRing('icon 3', '#D63F3F', 24, 20),
}

/** Lies behind a face during a live reception. */
export const breathAnimation = animation(
  'breath',
  136,
  136,
  30,
  60,
  [0, 30].map(start =>
    layer(`ring ${start}`, [ellipse(100), stroke('#0C5EFF', 4)], {
      at: [68, 68],
      opacity: moving([start, 70], [start + 30, 0]),
      scale: moving([start, [100, 100]], [start + 30, [130, 130]]),
      from: start,
      to: start + 30,
    }),
  ),
)

function bell(name: string, body: string, clapper: string) {
  const shape = outline([
    [0, 8, -9, 0, 9, 0],
    [16, 25, 0, -10],
    [16, 38],
    [22, 48],
    [-22, 48],
    [-16, 38],
    [-16, 25, 0, 0, 0, -10],
  ])
  // One full swing takes 22 frames, the length of the animation, so it repeats without a jump. The
  // keyframe before frame 0 matters for the clapper: with a delay of 3 it goes from -18 at frame
  // -8 to 18 at frame 3, so it is already on its way when the picture starts.
  const swing = (far: number, delay: number) =>
    moving([delay - 11, -far], [delay, far], [delay + 11, -far], [delay + 22, far])
  return animation(name, 72, 72, 30, 22, [
    layer('bell', [shape, fill(body)], { at: [36, 8], anchor: [0, 8], turn: swing(14.4, 0) }),
    layer('clapper', [ellipse(13, 13, [0, 50]), fill(clapper)], {
      at: [36, 8],
      anchor: [0, 8],
      turn: swing(18, 3),
    }),
  ])
}

export const bellAnimation = bell('bell_icon', '#FF7E3E', '#FFA63E')
/** For a reception under way. */
export const blueBellAnimation = bell('bell_icon_blue', '#0C5EFF', '#0C5EFF')

/** Beside the passage that is being heard. */
export const playingAnimation = animation(
  'playing',
  66,
  66,
  24,
  24,
  [45, 100, 30, 75].map((height, index) =>
    layer(`bar ${index}`, [box(7, 50, 3.5, [0, -25]), fill('#0C5EFF')], {
      at: [12 + 14 * index, 58],
      scale: moving([0, [100, height]], [6 + 2 * index, [100, 130 - height]], [24, [100, height]]),
    }),
  ),
)

/** The marker of a reception that is still recorded. */
export const travelAnimation = animation('gradient 1', 240, 240, 8, 8, [
  layer('dot', [ellipse(84), fill('#0C5EFF')], { at: [120, 120] }),
  layer('wave', [ellipse(84), fill('#0C5EFF')], {
    at: [120, 120],
    opacity: moving([0, 45], [8, 0]),
    scale: moving([0, [100, 100]], [8, [270, 270]]),
  }),
])

/**
 * Each dot starts 5 frames after its neighbour and peaks 10 frames later, at 10, 15 and 20; all
 * are back at their first values on frame 31.
 */
export const loadingAnimation = animation(
  'Loading Files',
  800,
  200,
  30,
  31,
  ['#0C5EFF', '#6F9BFF', '#7A55F6'].map((hex, index) =>
    layer(`dot ${index}`, [ellipse(34), fill(hex)], {
      at: [330 + 70 * index, 100],
      opacity: moving([5 * index, 35], [5 * index + 10, 100], [31, 35]),
      scale: moving([5 * index, [70, 70]], [5 * index + 10, [115, 115]], [31, [70, 70]]),
    }),
  ),
)

/** Beside a running voice recording. */
export const voiceAnimation = animation(
  'Voice',
  600,
  600,
  30,
  116,
  [180, 400, 260, 460, 220].map((height, index) =>
    layer(`bar ${index}`, [box(52, height, 26), fill('#E5402F')], {
      at: [92 + 104 * index, 300],
      scale: moving(
        [0, [100, 45 + 11 * index]],
        [29 + 4 * index, [100, 100]],
        [58, [100, 50]],
        [87 - 4 * index, [100, 95]],
        [116, [100, 45 + 11 * index]],
      ),
    }),
  ),
)

/** While an outside system's entry is being opened. */
export const entryLoadingAnimation = animation(
  'loading',
  428,
  428,
  25,
  30,
  Array.from({ length: 8 }, (_, index) => {
    // Angle clockwise from the top: dot 0 sits at [214, 74], dot 2 a quarter turn on at [354,
    // 214].
    const turn = (index * Math.PI) / 4
    // Each dot lights up a moment after the one before.
    const level = (frame: number) => 25 + (75 * ((((index - (frame * 8) / 30) % 8) + 8) % 8)) / 8
    // The level is sampled every six frames and eased between. Dot 0 gets 25, 85, 70, 55, 40, 25;
    // frames 0 and 30 agree because the cycle has then moved on by all eight dots.
    return layer(`dot ${index}`, [ellipse(52), fill('#0C5EFF')], {
      at: [214 + 140 * Math.sin(turn), 214 - 140 * Math.cos(turn)],
      opacity: moving(...[0, 6, 12, 18, 24, 30].map(frame => [frame, level(frame)] as const)),
    })
  }),
)

/**
 * Animates the diameter rather than the layer's scale, which would widen the stroke too.
 */
const ring = (...sizes: [time: number, diameter: number][]) => ({
  ...ellipse(0),
  s: moving(...sizes.map(([time, diameter]) => [time, [diameter, diameter]] as Frame)),
})

/** While the phone searches for a back panel. */
export const pulseAnimation = animation('pulse', 64, 64, 25, 30, [
  layer('small', [ring([0, 0], [15, 42], [22, 52]), stroke('#333333', moving([0, 1], [15, 4]))], {
    at: [32, 32],
    opacity: moving([0, 60], [15, 100]),
    to: 23,
  }),
  layer('big', [ring([15, 42], [22, 52], [29, 42]), stroke('#333333', 4)], { at: [32, 32] }),
])

/**
 * Raw channels, since `moving` needs bare values and `colour` returns a finished property.
 */
const [dimGrey, paleGrey] = [
  [0.72, 0.76, 0.84, 1],
  [0.91, 0.93, 0.95, 1],
]

/** A pulsing microphone, in place of a data card's chart. */
export const cardLoadingAnimation = animation('card loading', 200, 200, 12, 12, [
  layer(
    'microphone',
    [
      box(64, 104, 32, [0, -24]),
      box(12, 32, 0, [0, 44]),
      box(80, 12, 6, [0, 66]),
      { ...fill('#FFFFFF'), c: moving([0, dimGrey], [6, paleGrey], [12, dimGrey]) },
    ],
    { at: [100, 100] },
  ),
])
