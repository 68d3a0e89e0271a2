import { PALETTE_PRESETS, PALETTE_SLOTS } from '@quorvel/core/appearance/palette.ts'

/** Returns the colour for a label that is created by typing its name. It depends only on the name. */
export function pickInlineColor(name: string): string {
  let hash = 0
  for (const sign of name) hash = (Math.imul(hash, 31) + sign.codePointAt(0)!) >>> 0
  return PALETTE_PRESETS[PALETTE_SLOTS[hash % PALETTE_SLOTS.length]!]
}
