import { useLocale } from '@quorvel/core/lib/use-t.ts'
import { useNavigationActions } from './navigation-context.tsx'

/** The language segment of a documentation path. English has none. */
export const docsLocalePrefix = (locale: string): string => (locale === 'en' ? '' : `/${locale}`)

/** Public pages on the server's web site. */
export function useOutsideLinks() {
  const { getShareableUrl } = useNavigationActions()
  const locale = useLocale()
  return {
    docs: getShareableUrl(`/docs${docsLocalePrefix(locale)}`),
    changelog: getShareableUrl('/changelog'),
    community: getShareableUrl('/community'),
  }
}
