/** How the preferences store a local font family. */
export type LocalFont = `local:${string}`

const PREFIX = 'local:'
/** Excludes characters that could end the quoted family name in a style sheet. */
const FAMILY = /^[\p{L}\p{N}._-](?:[\p{L}\p{N} ._-]*[\p{L}\p{N}._-])?$/u

export const localFont = (family: string): LocalFont => `${PREFIX}${family}`

export const localFontFamily = (choice: LocalFont): string => choice.slice(PREFIX.length)

export function isLocalFont(value: unknown): value is LocalFont {
  if (typeof value !== 'string' || !value.startsWith(PREFIX)) return false
  const family = value.slice(PREFIX.length)
  return family.length <= 64 && FAMILY.test(family)
}
