/** Invisible characters that texts need: in emojis, in variants of Chinese and Japanese characters, and between letters of some scripts. */
const ordinary = String.raw`(?:\p{RGI_Emoji}|\p{Emoji})[\uFE0E\uFE0F]?|\p{Script=Han}[\u{E0100}-\u{E010F}]?|(?<=[\p{L}\p{M}])[\u00AD\u200C\u200D](?=\p{L})`
/** All others, such as marks that change the reading direction. Includes wide spaces in a row, which could move text out of sight. */
const invisible = String.raw`[[\p{Default_Ignorable_Code_Point}\p{Cf}\p{Cc}\p{Zl}\p{Zp}\u2800]--[\t\n\r]]|(?<=\p{Zs}{3})[\p{Zs}--[ ]]`
const pattern = new RegExp(`${ordinary}|(${invisible})`, 'gv')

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
  text.replace(pattern, (found, hidden?: string) => (hidden ? codeOf(hidden) : found))
