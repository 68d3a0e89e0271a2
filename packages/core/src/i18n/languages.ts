/** Every language that the interface speaks. English comes first: it is the fallback. */
export const SUPPORTED_LOCALES = ['en', 'zh-Hans', 'zh-Hant', 'ko', 'ja', 'fr', 'es', 'ru'] as const

export type Locale = (typeof SUPPORTED_LOCALES)[number]

export const isSupportedLocale = (value: unknown): value is Locale =>
  (SUPPORTED_LOCALES as readonly unknown[]).includes(value)
