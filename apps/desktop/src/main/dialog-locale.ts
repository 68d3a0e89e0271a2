import type { Locale } from '@quorvel/core/i18n/languages.ts'

export { matchSupportedLocale as resolveDialogLocale } from '@quorvel/core/i18n/languages.ts'

/**
 * Native dialogs have their own small tables of texts: the main process starts before any page has loaded its language.
 */
export type DialogTexts<Texts> = Readonly<Record<Locale, Readonly<Texts>>>
