import type { Locale } from '@quorvel/core/i18n/languages.ts'
import type { LocaleAdapter } from '@quorvel/core/i18n/locale-adapter.ts'
import { useEffect, useLayoutEffect } from 'react'
import { HTML_LANG, pickLocale } from './page-locale.ts'

/** The language to load the window again in, once the system speaks another one; nothing while the person's own choice holds. */
export function localeAfterSystemChange(
  adapter: LocaleAdapter,
  current: Locale,
  systemLocale: string,
): Locale | undefined {
  if (adapter.getUserChoice()) return undefined
  const next = pickLocale({ ...adapter, getSystemPreferences: () => (systemLocale ? [systemLocale] : []) })
  return next === current ? undefined : next
}

/** Tells the document and the main process which language the window speaks, and follows the system's. */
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
        // The main process passes a language once, with the window: where storage refused ours, loading again would change nothing.
        if (adapter.getUserChoice() === next) window.location.reload()
      }),
    [adapter, locale],
  )
}
