import { useNavigation } from '@quorvel/views/navigation/navigation-context.tsx'
import { useEffect } from 'react'
import { useTabPresentation } from '../tabs/presentation/use-tab-presentation.ts'

/** The title in the page's HTML, which is the product's name. */
const initialTitle = document.title

/** Sets the window title, which the system shows in its window list, to that of the current page. */
export function DocumentTitleSync(): null {
  const { pathname, searchParams, hash } = useNavigation()
  const query = searchParams.toString()
  const { title } = useTabPresentation(pathname + (query && `?${query}`) + hash)
  useEffect(() => {
    document.title = title
  }, [title])
  // Resets the window's title at sign-out. It would still name the last open page, which others may not be allowed to see.
  useEffect(
    () => () => {
      document.title = initialTitle
    },
    [],
  )
  return null
}
