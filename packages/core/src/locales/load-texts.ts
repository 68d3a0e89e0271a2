import type { Locale } from '../i18n/languages.ts'
import type { Texts } from './join-fragments.ts'

// Each language is a separate module, so that a page only loads one of them.
const languages: Record<Locale, () => Promise<{ default: Texts }>> = {
  en: () => import('./en.ts'),
  'zh-Hans': () => import('./zh-Hans.ts'),
  'zh-Hant': () => import('./zh-Hant.ts'),
  ko: () => import('./ko.ts'),
  ja: () => import('./ja.ts'),
  fr: () => import('./fr.ts'),
  es: () => import('./es.ts'),
  ru: () => import('./ru.ts'),
}

/** The texts of one language, in the format of the `resources` prop of `CoreProvider` and `I18nProvider`. */
export async function loadTexts(locale: Locale): Promise<Record<string, Texts>> {
  const { default: texts } = await languages[locale]()
  return { [locale]: texts }
}
