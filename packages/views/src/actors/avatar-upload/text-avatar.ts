import { initialsOf } from '@quorvel/core/actors/initials.ts'
import { canvasToBlob, createCanvas } from './avatar-image.ts'

const SIZE = 256
/** The maximum width of the text, as a fraction of the avatar's. */
const MAX_TEXT_WIDTH_RATIO = 0.78

/** Background colours. They become part of the stored image, so they don't depend on the theme. */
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

/** Returns the first two characters of a text in upper case, without spaces. */
export const normalizeAvatarText = (text: string): string =>
  Array.from(graphemes.segment(text.replace(/\s+/g, '').toLocaleUpperCase()), ({ segment }) => segment)
    .slice(0, 2)
    .join('')

export const defaultAvatarText = (name: string): string => normalizeAvatarText(initialsOf(name))

const isWide = (text: string) => /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u.test(text)

/** Returns the font size for an avatar's text, as a fraction of the avatar's size. */
export const textAvatarFontRatio = (text: string): number =>
  Array.from(graphemes.segment(text)).length < 2 ? 0.56 : isWide(text) ? 0.38 : 0.44

/** Returns the text colour for a background: black or white, whichever has the higher contrast. */
export function textAvatarTextColor(color: string): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const value = Number.parseInt(color.slice(at, at + 2), 16) / 255
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  })
  // The sum is the background's luminance. Above 0.179, black has a higher contrast than white.
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.179 ? '#000000' : '#ffffff'
}

/** Draws text on a coloured background, and returns the avatar as a PNG file. */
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
  // Centres the visible letters vertically. Their line box also has room for descenders, so centring it would look
  // wrong.
  const hasInk = Number.isFinite(ascent + descent) && ascent + descent > 0
  context.textBaseline = hasInk ? 'alphabetic' : 'middle'
  context.fillText(shown, SIZE / 2, SIZE / 2 + (hasInk ? (ascent - descent) / 2 : 0))
  return new File([await canvasToBlob(canvas, 'image/png')], 'workspace-icon.png', { type: 'image/png' })
}
