import type { Resource } from 'i18next'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { I18nextProvider } from 'react-i18next'
import { brandResourceValue, createI18n } from './create-i18n.ts'

interface I18nProviderProps {
  locale: string
  /** Texts by language and namespace, as returned by `loadTexts`. */
  resources: Resource
  children: ReactNode
}

/** Provides translations to its children. */
export function I18nProvider({ locale, resources, children }: I18nProviderProps) {
  const [i18n] = useState(() => createI18n(locale, resources))
  const applied = useRef({ locale, resources })

  useEffect(() => {
    if (applied.current.locale === locale && applied.current.resources === resources) return
    applied.current = { locale, resources }
    for (const [language, namespaces] of Object.entries(resources))
      for (const [namespace, texts] of Object.entries(namespaces))
        i18n.addResourceBundle(language, namespace, brandResourceValue(texts), true, true)
    if (i18n.language !== locale) void i18n.changeLanguage(locale)
    // The language is the same, but its texts may have changed. This event clears the memoised lookups.
    else i18n.emit('languageChanged', locale)
  }, [i18n, locale, resources])

  return <I18nextProvider i18n={i18n}>{children}</I18nextProvider>
}
