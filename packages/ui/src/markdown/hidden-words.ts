// Servers also run this code, so it must not import React or queries. The following module has neither.
// oxlint-disable-next-line no-restricted-imports
import { withoutDirectionMarks } from '@quorvel/core/lib/direction-marks.ts'

const mayHide = /[\u{E0000}-\u{E0FFF}]/u
const hiding = /\p{RGI_Emoji}|\p{Script=Han}\p{Variation_Selector}|([\u{E0000}-\u{E0FFF}])/gv

/**
 * Removes characters that give the words of a text another order, and those that spell invisible words. Readers would copy something
 * else than they see. The flags of England, Scotland and Wales contain some of them.
 */
export function withoutHiddenWords(text: string): string {
  const ordered = withoutDirectionMarks(text)
  return mayHide.test(ordered) ? ordered.replace(hiding, (found, hidden?: string) => (hidden ? '' : found)) : ordered
}
