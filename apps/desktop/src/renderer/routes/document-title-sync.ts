import { useNavigation } from '@quorvel/views/navigation/navigation-context.tsx'
import { useEffect } from 'react'
import { useTabPresentation } from '../tabs/presentation/use-tab-presentation.ts'

/** Sets the window title, which the system shows in its window list, to that of the current page. */
export function DocumentTitleSync(): null {
  const { pathname, searchParams, hash } = useNavigation()
  const query = searchParams.toString()
  const { title } = useTabPresentation(pathname + (query && `?${query}`) + hash)
  useEffect(() => {
    document.title = title
  }, [title])
  return null
}
