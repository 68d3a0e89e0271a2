import { initialsOf } from '@quorvel/core/actors/initials.ts'
import { canvasToBlob, createCanvas } from './avatar-image.ts'

const SIZE = 256
/** The widest text, as a share of the avatar. */
const MAX_TEXT_WIDTH_RATIO = 0.78

/** Drawn into the picture itself, so they are fixed: no theme changes what others have stored. */
export const TEXT_AVATAR_COLORS = [
  '#2b2f3a',
  '#6d7380',
  '#3c5fd1',
  '#7551b8',
  '#a8447f',
  '#b84a3e',
  '#a8621b',
  '#70751f',
  '#2f7d57',
  '#217a8c',
] as const
export const TEXT_AVATAR_DEFAULT_COLOR = TEXT_AVATAR_COLORS[0]

const graphemes = new Intl.Segmenter()

/** What an avatar shows of a text: its first two characters. */
export const normalizeAvatarText = (text: string): string =>
  Array.from(graphemes.segment(text.replace(/\s+/g, '').toLocaleUpperCase()), ({ segment }) => segment)
    .slice(0, 2)
    .join('')

export const defaultAvatarText = (name: string): string => normalizeAvatarText(initialsOf(name))

const isWide = (text: string) => /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u.test(text)

/** The size of the letters, as a share of the avatar. */
export const textAvatarFontRatio = (text: string): number =>
  Array.from(graphemes.segment(text)).length < 2 ? 0.56 : isWide(text) ? 0.38 : 0.44

/** Black or white, whichever reads better. */
export function textAvatarTextColor(color: string): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const value = Number.parseInt(color.slice(at, at + 2), 16) / 255
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  })
  // Above this, black has the greater contrast.
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.179 ? '#000000' : '#ffffff'
}

/** Draws the picture that is stored. */
export async function renderTextAvatar(text: string, color: string): Promise<File> {
  const shown = normalizeAvatarText(text)
  if (!shown) throw new Error('Text icon needs at least one character')
  await document.fonts.ready
  const { canvas, context } = createCanvas(SIZE, SIZE)
  context.fillStyle = color
  context.fillRect(0, 0, SIZE, SIZE)

  const family = getComputedStyle(document.body).fontFamily
  const sizeTo = (size: number) => {
    context.font = `600 ${size}px ${family}`
    return context.measureText(shown)
  }
  const size = Math.round(SIZE * textAvatarFontRatio(shown))
  const most = SIZE * MAX_TEXT_WIDTH_RATIO
  let measured = sizeTo(size)
  if (measured.width > most) measured = sizeTo(Math.floor((size * most) / measured.width))

  context.fillStyle = textAvatarTextColor(color)
  context.textAlign = 'center'
  const { actualBoundingBoxAscent: ascent, actualBoundingBoxDescent: descent } = measured
  // The letters themselves stand in the middle, not the line that they would stand on.
  const hasInk = Number.isFinite(ascent + descent) && ascent + descent > 0
  context.textBaseline = hasInk ? 'alphabetic' : 'middle'
  context.fillText(shown, SIZE / 2, SIZE / 2 + (hasInk ? (ascent - descent) / 2 : 0))
  return new File([await canvasToBlob(canvas, 'image/png')], 'workspace-icon.png', { type: 'image/png' })
}
