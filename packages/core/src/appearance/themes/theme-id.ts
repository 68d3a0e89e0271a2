/**
 * Accepts 1 to 40 lower-case letters, digits and hyphens, starting with no hyphen.
 */
const THEME_ID = /^[a-z\d][a-z\d-]{0,39}$/

export const isThemeId = (value: unknown): value is string => typeof value === 'string' && THEME_ID.test(value)
