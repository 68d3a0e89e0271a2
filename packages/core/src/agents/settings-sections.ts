// Sections of the advanced settings dialog. `labelKey` is the key of the title under `agents:tabs`.

export const SETTINGS_SECTIONS = [
  { id: 'general', labelKey: 'general' },
  { id: 'access', labelKey: 'access' },
  { id: 'env', labelKey: 'environment' },
  { id: 'custom_args', labelKey: 'custom_args' },
  { id: 'runtime_config', labelKey: 'runtime_config' },
] as const

export const CAPABILITY_SECTIONS = [
  { id: 'skills', labelKey: 'skills' },
  { id: 'mcp_config', labelKey: 'mcp_config' },
  { id: 'composio_mcp', labelKey: 'composio_mcp' },
] as const

/**
 * Derived from both lists, so that a section added to either one also joins this type.
 */
export type AdvancedSection = (typeof SETTINGS_SECTIONS | typeof CAPABILITY_SECTIONS)[number]['id']

/**
 * A set of unknown values, because the compiler would refuse to look up a free string or null in a
 * set of the ids alone.
 */
const ids = new Set<unknown>([...SETTINGS_SECTIONS, ...CAPABILITY_SECTIONS].map(({ id }) => id))

/**
 * Accepts ids, not label keys: 'env' passes, 'environment' doesn't.
 */
export const isAdvancedSection = (value: string | null | undefined): value is AdvancedSection => ids.has(value)
