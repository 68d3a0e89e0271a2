const dialogLocales = ['en', 'zh-Hans', 'zh-Hant', 'ja', 'ko', 'ru', 'fr', 'es'] as const
export type DialogLocale = (typeof dialogLocales)[number]

/** Native dialogs have their own small tables of texts: the main process starts before any page has loaded its language. */
export type DialogTexts<Texts> = Readonly<Record<DialogLocale, Readonly<Texts>>>

export function resolveDialogLocale(preferredLanguage: string): DialogLocale {
  const [language, ...rest] = preferredLanguage.trim().toLowerCase().split(/[-_]+/).filter(Boolean)
  if (language === 'zh') return rest.some((part) => ['hant', 'tw', 'hk', 'mo'].includes(part)) ? 'zh-Hant' : 'zh-Hans'
  return dialogLocales.find((locale) => locale === language) ?? 'en'
}
