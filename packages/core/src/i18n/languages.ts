/** The languages of the interface. English is first and is the fallback. */
export const SUPPORTED_LOCALES = ['en', 'zh-Hans', 'zh-Hant', 'ko', 'ja', 'fr', 'es', 'ru'] as const

export type Locale = (typeof SUPPORTED_LOCALES)[number]

export const isSupportedLocale = (value: unknown): value is Locale =>
  (SUPPORTED_LOCALES as readonly unknown[]).includes(value)

/** Parses any spelling of a language tag. Never throws, because it also chooses the language of error screens. */
export function matchSupportedLocale(tag: string): Locale {
  const [language, ...rest] = tag.trim().toLowerCase().split(/[-_]+/).filter(Boolean)
  if (language === 'zh') return rest.some((part) => ['hant', 'tw', 'hk', 'mo'].includes(part)) ? 'zh-Hant' : 'zh-Hans'
  return SUPPORTED_LOCALES.find((locale) => locale === language) ?? 'en'
}

export const isTraditionalChinese = (tag: string): boolean => matchSupportedLocale(tag) === 'zh-Hant'
