/** A font family of this device, as the preferences hold it. */
export type LocalFont = `local:${string}`

const PREFIX = 'local:'
/** Nothing that could end the quotes in which a style sheet names the family. */
const FAMILY = /^[\p{L}\p{N}._-](?:[\p{L}\p{N} ._-]*[\p{L}\p{N}._-])?$/u

export const localFont = (family: string): LocalFont => `${PREFIX}${family}`

export const localFontFamily = (choice: LocalFont): string => choice.slice(PREFIX.length)

export function isLocalFont(value: unknown): value is LocalFont {
  if (typeof value !== 'string' || !value.startsWith(PREFIX)) return false
  const family = value.slice(PREFIX.length)
  return family.length <= 64 && FAMILY.test(family)
}
