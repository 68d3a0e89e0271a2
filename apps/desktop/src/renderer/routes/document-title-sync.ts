import { useNavigation } from '@quorvel/views/navigation/navigation-context.tsx'
import { useEffect } from 'react'
import { useTabPresentation } from '../tabs/presentation/use-tab-presentation.ts'

/** Names the window after what it shows, for the system's list of windows. */
export function DocumentTitleSync(): null {
  const { pathname, searchParams, hash } = useNavigation()
  const query = searchParams.toString()
  const { title } = useTabPresentation(pathname + (query && `?${query}`) + hash)
  useEffect(() => {
    document.title = title
  }, [title])
  return null
}
