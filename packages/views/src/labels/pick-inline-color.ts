import { PALETTE_PRESETS, PALETTE_SLOTS } from '@quorvel/core/appearance/palette.ts'

/** The colour of a label that is made by typing its name: the same name always has the same one. */
export function pickInlineColor(name: string): string {
  let hash = 0
  for (const sign of name) hash = (Math.imul(hash, 31) + sign.codePointAt(0)!) >>> 0
  return PALETTE_PRESETS[PALETTE_SLOTS[hash % PALETTE_SLOTS.length]!]
}
