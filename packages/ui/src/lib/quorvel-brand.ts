/** Vector paths for the star, icon and wordmark in a 100 × 100 grid. The y axis points down. */

/** The directions of the star's arms in degrees, clockwise from 12 o'clock. */
export const STAR_ARM_ANGLES = [-90, -45, 0, 45, 90, 135, 180, 225] as const
export const ICON_TILE_RADIUS = 22.5
export const WORDMARK_STAR = { radius: 16, y: -23, stroke: 18 } as const

export const INTRO_AT_S = 0.15
export const ARM_STAGGER_MS = 55
export const THINK_LAP_MS = 800
export const THINK_HOLE = 15

const round = (value: number): number => {
  const rounded = Math.round(value * 1000) / 1000
  return rounded === 0 ? 0 : rounded // avoids "-0"
}
const write = (command: string, ...numbers: number[]): string => command + numbers.map(round).join(' ')

/** Returns the path of one arm along the positive x axis, from `inner` to the circle with radius 50. */
export function starArmPath(stroke: number, inner = 0): string {
  const half = stroke / 2
  const end = 50 + Math.sqrt(2500 - half ** 2)
  return [
    write('M', 50 + inner, 50 - half),
    write('H', end),
    write('A', 50, 50, 0, 0, 1, end, 50 + half),
    write('H', 50 + inner),
    'Z',
  ].join('')
}

/** Returns the complete star as one filled path. */
export function starPath(stroke = 11, cx = 50, cy = 50, radius = 50): string {
  const half = (stroke / 2) * (radius / 50)
  const along = Math.sqrt(radius ** 2 - half ** 2)
  return STAR_ARM_ANGLES.map((angle) => {
    const [cos, sin] = [Math.cos((angle * Math.PI) / 180), Math.sin((angle * Math.PI) / 180)]
    const place = (x: number, y: number): [number, number] => [cx + x * cos - y * sin, cy + x * sin + y * cos]
    return [
      write('M', ...place(0, -half)),
      write('L', ...place(along, -half)),
      write('A', radius, radius, 0, 0, 1, ...place(along, half)),
      write('L', ...place(0, half)),
      'Z',
    ].join('')
  }).join('')
}

export type IconShape = 'square' | 'circle'

/**
 * Returns the scale and stroke width of the icon's star. In small icons the star is larger and has thicker arms, so
 * that they stay distinguishable.
 */
export function iconStar(sizePx: number | undefined, shape: IconShape = 'square'): { scale: number; stroke: number } {
  const small = sizePx === undefined || sizePx <= 24
  if (shape === 'circle') return small ? { scale: 0.64, stroke: 16 } : { scale: 0.56, stroke: 10 }
  return small ? { scale: 0.7, stroke: 16 } : { scale: 0.6, stroke: 10 }
}

export function iconStarTransform(scale: number): string {
  const offset = round(50 - 50 * scale)
  return `translate(${offset} ${offset}) scale(${scale})`
}

export interface WordmarkLetter {
  /** The letter's centre line. Draw it with a stroke width of 16. */
  d: string
  /** The path of the filled star above the letter. Only set for the first "r". */
  star?: string
}
export interface Wordmark {
  letters: WordmarkLetter[]
  viewBox: string
}

const stroke = 16
const width = 62
const baseline = 76
const ascender = -30
const letterGap = 12
const half = stroke / 2
const radius = (width - stroke) / 2
const upper = half + radius
const lower = baseline - half - radius
/** The distance from a curve's centre to its end at 45°, along each axis. */
const diagonal = radius * Math.SQRT1_2

const arc = (sweep: 0 | 1, x: number, y: number): string => write('A', radius, radius, 0, 0, sweep, x, y)
const stem = (x: number, from = 0): string => write('M', x, from) + write('L', x, baseline)
const ring = (left: number, right: number): string =>
  write('M', left, upper) + arc(1, right, upper) + write('L', right, lower) + arc(1, left, lower) + 'Z'

type Glyph = (left: number, middle: number, right: number) => string

/**
 * Draws the centre line of each letter between two stems. Letters have no descenders, so "q" has the tail of a capital
 * Q.
 */
const glyphs: Record<string, { draw: Glyph; advance?: number }> = {
  q: {
    draw: (left, middle, right) =>
      ring(left, right) + write('M', middle - 1, lower - 1) + write('L', middle + 25, lower + 25),
  },
  u: { draw: (left, _, right) => write('M', left, 0) + write('L', left, lower) + arc(0, right, lower) + stem(right) },
  o: { draw: (left, _, right) => ring(left, right) },
  r: {
    draw: (left, middle) => stem(left) + write('M', left, upper) + arc(1, middle + diagonal, upper - diagonal),
    advance: half + radius + diagonal + half * Math.SQRT1_2,
  },
  // The mitre joint extends the line, so that its tip is on the baseline.
  v: { draw: (left, middle, right) => write('M', left, 0) + write('L', middle, 55) + write('L', right, 0) },
  e: {
    draw: (left, middle, right) =>
      write('M', left, 38) +
      write('L', right, 38) +
      write('L', right, upper) +
      arc(0, left, upper) +
      write('L', left, lower) +
      arc(0, middle + diagonal, lower + diagonal),
  },
  l: { draw: (left) => stem(left, ascender), advance: stroke },
}
const word = 'quorvel'
/** The letter whose short stem has the star on top. */
const starred = word.indexOf('r')
/** Letter pairs that need less space to look evenly spaced. */
const kerning: Record<string, number> = { rv: 0.8, ve: 0.85, or: 0.92 }

export function buildWordmark(): Wordmark {
  let x = 0
  const letters = Array.from(word, (letter, index): WordmarkLetter => {
    const { draw, advance = width } = glyphs[letter]!
    const left = x + half
    const drawn: WordmarkLetter = { d: draw(left, left + radius, left + 2 * radius) }
    if (index === starred) drawn.star = starPath(WORDMARK_STAR.stroke, left, WORDMARK_STAR.y, WORDMARK_STAR.radius)
    const next = word[index + 1]
    x += advance + (next ? letterGap * (kerning[letter + next] ?? 1) : 0)
    return drawn
  })
  const top = Math.min(ascender, WORDMARK_STAR.y - WORDMARK_STAR.radius) - 0.5
  return { letters, viewBox: [0, top, x, baseline - top].map(round).join(' ') }
}

export const WORDMARK = buildWordmark()
