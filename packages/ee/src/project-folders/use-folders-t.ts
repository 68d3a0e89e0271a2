import { joinFragments, type TextTree } from '@quorvel/core/locales/join-fragments.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'

const NAMESPACE = 'ee-project-folders'

const files = import.meta.glob<TextTree>('./locales/*/*/*.json', { eager: true, import: 'default' })

function textsIn(language: string) {
  const own = Object.entries(files).filter(([path]) => path.startsWith(`./locales/${language}/`))
  return joinFragments(Object.fromEntries(own))[NAMESPACE]
}

/** Translations for project folders, added to the application's own on first use. */
export function useFoldersT(): Lookup {
  const { t, i18n, ready } = useT(NAMESPACE)
  // The texts must be added before the first lookup, because i18next caches missing keys.
  for (const language of ready ? new Set([i18n.language, 'en']) : [])
    if (language && !i18n.hasResourceBundle(language, NAMESPACE))
      i18n.addResourceBundle(language, NAMESPACE, textsIn(language) ?? textsIn('en'), true, false, { silent: true })
  return t
}
