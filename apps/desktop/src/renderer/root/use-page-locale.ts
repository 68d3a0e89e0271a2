import type { Locale } from '@quorvel/core/i18n/languages.ts'
import type { LocaleAdapter } from '@quorvel/core/i18n/locale-adapter.ts'
import { useEffect, useLayoutEffect } from 'react'
import { HTML_LANG, pickLocale } from './page-locale.ts'

/**
 * Returns the new language after a change of the system language, or undefined if the user has chosen a language
 * or nothing changes.
 */
export function localeAfterSystemChange(
  adapter: LocaleAdapter,
  current: Locale,
  systemLocale: string,
): Locale | undefined {
  if (adapter.getUserChoice()) return undefined
  const next = pickLocale({ ...adapter, getSystemPreferences: () => (systemLocale ? [systemLocale] : []) })
  return next === current ? undefined : next
}

/** Sets the language of the document and of native dialogs, and follows changes of the system language. */
export function usePageLocale(locale: Locale, adapter: LocaleAdapter): void {
  useLayoutEffect(() => {
    document.documentElement.lang = HTML_LANG[locale]
    window.desktopAPI?.setLocale(locale)
  }, [locale])

  useEffect(
    () =>
      window.desktopAPI?.onSystemLocaleChanged((systemLocale) => {
        const next = localeAfterSystemChange(adapter, locale, systemLocale)
        if (!next) return
        adapter.persist(next)
        // The system language is passed to a page only when its window is created, so a reload helps only if the new
        // one was stored.
        if (adapter.getUserChoice() === next) adapter.reload()
      }),
    [adapter, locale],
  )
}
