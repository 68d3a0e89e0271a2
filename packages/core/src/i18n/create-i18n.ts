import { createInstance, type i18n as I18n, type Resource } from 'i18next'

/** The name that texts call the product by. */
export const DEFAULT_APP_NAME = 'Quorvel'

/** Puts the product's shown name into a text, or into all texts of a tree. Link targets keep theirs. */
export function brandResourceValue<Value>(value: Value, appName?: string): Value
export function brandResourceValue(value: unknown, appName = DEFAULT_APP_NAME): unknown {
  if (appName === 'Quorvel') return value // the texts say so already, and there are thousands
  if (typeof value === 'string') return value.replace(/\bQuorvel\b/g, () => appName)
  if (Array.isArray(value)) return value.map((entry) => brandResourceValue(entry, appName))
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, inner]) => [key, key === 'href' ? inner : brandResourceValue(inner, appName)]),
  )
}

/** A translation instance of its own, with all texts there at once. */
export function createI18n(locale: string, resources: Resource): I18n {
  const instance = createInstance()
  void instance.init({
    lng: locale,
    fallbackLng: 'en',
    resources: brandResourceValue(resources),
    initAsync: false,
    interpolation: { escapeValue: false }, // screens put texts in as text
    react: { useSuspense: false },
  })
  return instance
}
