/*
 * Paints a fixed layout of rectangles into an RGBA buffer and encodes it as a PNG. Later fills
 * cover earlier ones, so the order runs from the frame at the back to the rows of the card at the
 * front.
 */
import type { ThemeMode } from '@quorvel/core/api/endpoints/theme-store.ts'
import { encodePng } from '../files/png.ts'
import type { OfferedTheme } from './offered-themes.ts'

const [width, height] = [640, 400]

/** Draws an issue list in the colours of a theme. */
export function drawScreenshot({ colors }: OfferedTheme, mode: ThemeMode): Buffer | undefined {
  const palette = colors[mode]
  if (!palette) return undefined
  const [frame, page, line, ink, accent, card] = palette
  const pixels = new Uint8Array(width * height * 4)
  const fill = (color: string, left: number, top: number, wide: number, high: number) => {
    // Needs colours with six hex digits: '#0e7490' gives 14, 116 and 144.
    const channels = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))
    // Clips at the right and bottom edges, so callers may pass the full width and height; left and
    // top must not be negative.
    for (let y = top; y < Math.min(height, top + high); y++)
      for (let x = left; x < Math.min(width, left + wide); x++) pixels.set([...channels, 255], (y * width + x) * 4)
  }
  fill(frame, 0, 0, width, height)
  fill(accent, 16, 20, 22, 22)
  for (let item = 0; item < 5; item++) fill(ink, 18, 64 + item * 34, 18, 3)
  // The page is painted one pixel further in, which leaves this colour as a thin border.
  fill(line, 55, 23, width, height)
  fill(page, 56, 24, width, height)
  fill(ink, 84, 50, 150, 12)
  fill(accent, 540, 46, 72, 20)
  fill(line, 83, 91, 530, 282)
  fill(card, 84, 92, 528, 280)
  for (let row = 0; row < 7; row++) {
    const top = 92 + row * 40
    if (row > 0) fill(line, 84, top, 528, 1)
    fill(row % 3 === 0 ? accent : ink, 102, top + 15, 10, 10)
    fill(ink, 128, top + 17, 150 + ((row * 67) % 170), 6)
    fill(line, 560, top + 14, 34, 12)
  }
  return encodePng({ width, height, pixels })
}
