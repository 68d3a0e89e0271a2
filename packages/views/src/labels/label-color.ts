import { paletteColor } from '@quorvel/core/appearance/palette.ts'

/**
 * Returns the colour for CSS, or undefined if it isn't a valid colour. Other text could contain a URL that the
 * page would load.
 */
export function labelColor(color: string): string | undefined {
  const [, digits] = /^#?([\da-f]{6})$/i.exec(color) ?? []
  return digits && paletteColor(`#${digits}`)
}
