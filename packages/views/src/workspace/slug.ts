const LONGEST_SLUG = 63
const LONGEST_PREFIX = 10

/** Valid workspace addresses. The server checks the same rule. */
export const WORKSPACE_SLUG_REGEX = /^(?=.{1,63}$)[a-z0-9]+(-[a-z0-9]+)*$/

/** Latin letters that Unicode normalisation doesn't reduce to basic ones. */
const BASIC_LETTERS: Record<string, string> = {
  æ: 'ae',
  œ: 'oe',
  ø: 'o',
  ß: 'ss',
  ł: 'l',
  đ: 'd',
  ð: 'd',
  þ: 'th',
  ı: 'i',
}

/** Returns an empty text for a name without Latin letters or digits; the user then enters an address. */
export const nameToWorkspaceSlug = (name: string): string =>
  name
    .normalize('NFKD')
    .replace(/\p{Mark}+/gu, '')
    .toLowerCase()
    .replace(/[æœøßłđðþı]/g, (letter) => BASIC_LETTERS[letter] ?? letter)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+/, '')
    .slice(0, LONGEST_SLUG)
    .replace(/-+$/, '')

/** Issue identifiers are recognised in text by their form, so a prefix starts with a letter and has only capitals and digits. */
export const normalizePrefix = (text: string): string =>
  text
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .replace(/^[0-9]+/, '')
    .slice(0, LONGEST_PREFIX)

/** The default issue prefix for workspace addresses without letters. */
const USUAL_PREFIX = 'WS'

/** Derives a prefix from an address: the initials of its words, or else its first letters. */
export function issuePrefix(slug: string): string {
  // Words with digits are usually random suffixes, which say nothing about the workspace.
  const words = slug.split('-').filter((word) => /^[a-z]+$/.test(word))
  const initials = normalizePrefix(words.map((word) => word[0]).join(''))
  if (initials.length > 1) return initials.slice(0, 4)
  return normalizePrefix(slug).slice(0, 3) || (slug && USUAL_PREFIX)
}
