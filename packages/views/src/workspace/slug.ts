const LONGEST_SLUG = 63
const LONGEST_PREFIX = 10

/** Small letters and digits with single hyphens between them, as the server has it. */
export const WORKSPACE_SLUG_REGEX = /^(?=.{1,63}$)[a-z0-9]+(-[a-z0-9]+)*$/

/** An address from a name. Names without Latin letters give none: the person writes one. */
export const nameToWorkspaceSlug = (name: string): string =>
  name
    .normalize('NFKD')
    .replace(/\p{Mark}+/gu, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+/, '')
    .slice(0, LONGEST_SLUG)
    .replace(/-+$/, '')

/** Issue identifiers are found in text by their form, so a prefix begins with a letter and holds capitals and digits only. */
export const normalizePrefix = (text: string): string =>
  text
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .replace(/^[0-9]+/, '')
    .slice(0, LONGEST_PREFIX)

/** For addresses without a letter. */
const USUAL_PREFIX = 'WS'

/** The prefix that follows from an address: its initials, or its first letters. */
export function issuePrefix(slug: string): string {
  // Words with digits are often made up, to have an address to oneself.
  const words = slug.split('-').filter((word) => /^[a-z]+$/.test(word))
  const initials = normalizePrefix(words.map((word) => word[0]).join(''))
  if (initials.length > 1) return initials.slice(0, 4)
  return normalizePrefix(slug).slice(0, 3) || (slug && USUAL_PREFIX)
}
