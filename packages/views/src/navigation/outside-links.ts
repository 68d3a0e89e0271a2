import { useLocale } from '@quorvel/core/lib/use-t.ts'
import { useNavigationActions } from './navigation-context.tsx'

/** The part of a documentation address that names its language; English has none. */
export const docsLocalePrefix = (locale: string): string => (locale === 'en' ? '' : `/${locale}`)

/** Pages for everybody, on the web site of the server. */
export function useOutsideLinks() {
  const { getShareableUrl } = useNavigationActions()
  const locale = useLocale()
  return {
    docs: getShareableUrl(`/docs${docsLocalePrefix(locale)}`),
    changelog: getShareableUrl('/changelog'),
    community: getShareableUrl('/community'),
  }
}
