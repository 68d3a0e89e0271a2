import { createInstance, type i18n as I18n, type Resource } from 'i18next'
import { setI18n } from 'react-i18next'
import { isolateDirection } from '../lib/direction-marks.ts'

/** The product's name in the translations. */
export const DEFAULT_APP_NAME = 'Quorvel'

/** Replaces the product's name in a text, or in all texts of an object. URLs in links stay unchanged. */
export function brandResourceValue<Value>(value: Value, appName?: string): Value
export function brandResourceValue(value: unknown, appName = DEFAULT_APP_NAME): unknown {
  if (appName === 'Quorvel') return value // the texts already use this name
  if (typeof value === 'string') return value.replace(/\bQuorvel\b/g, () => appName)
  if (Array.isArray(value)) return value.map((entry) => brandResourceValue(entry, appName))
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, inner]) => [key, key === 'href' ? inner : brandResourceValue(inner, appName)]),
  )
}

/** Creates a translation instance with all texts loaded. */
export function createI18n(locale: string, resources: Resource): I18n {
  const instance = createInstance()
  // Functions outside of components, such as those for dates, get the language from there.
  setI18n(instance)
  void instance.init({
    lng: locale,
    fallbackLng: 'en',
    resources: brandResourceValue(resources),
    initAsync: false,
    interpolation: { escape: isolateDirection }, // React escapes HTML itself.
    react: { useSuspense: false },
  })
  return instance
}
