import { paletteColor } from '@quorvel/core/appearance/palette.ts'

/** The colour of a label as it is painted. Nothing for a text that is no colour: it could name a picture to load. */
export function labelColor(color: string): string | undefined {
  const [, digits] = /^#?([\da-f]{6})$/i.exec(color) ?? []
  return digits && paletteColor(`#${digits}`)
}
