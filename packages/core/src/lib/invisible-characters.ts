/**
 * Characters that nobody sees, such as marks that change the reading direction. Emojis contain some of them, Chinese and Japanese
 * letters can have a variant, and other scripts use them between letters.
 */
const invisible =
  /(?:\p{RGI_Emoji}|[\p{Emoji}\p{Script=Han}])\p{Variation_Selector}?|(?<=[\p{L}\p{M}])[\u00AD\u200C\u200D](?=\p{L})|([[\p{Default_Ignorable_Code_Point}\p{Cf}\p{Cc}\p{Zl}\p{Zp}]--[\t\n\r]])/gv

const codeOf = (character: string) =>
  character
    .split('')
    .map((unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`)
    .join('')

/**
 * Replaces invisible characters by their codes, for texts that somebody approves and an agent or app then gets in full. In JSON,
 * the codes mean the same as the characters.
 */
export const showInvisible = (text: string): string =>
  text.replace(invisible, (found, hidden?: string) => (hidden ? codeOf(hidden) : found))
