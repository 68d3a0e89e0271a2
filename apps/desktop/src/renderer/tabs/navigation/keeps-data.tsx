import { QueryObserver, useQueryClient } from '@tanstack/react-query'
import { useLayoutEffect } from 'react'

/**
 * Render it while a page is hidden. It keeps the page's data, which would otherwise be removed after some minutes without
 * use. The page would then be loading when it is shown again, and what was typed in its forms would be lost.
 */
export function KeepsData(): null {
  const client = useQueryClient()
  useLayoutEffect(() => {
    // The hidden page still uses its data at this point. React ends its subscriptions after the layout effects.
    const used = client.getQueryCache().findAll({ predicate: (query) => query.isActive() })
    const ends = used.map(({ queryKey, options }) =>
      new QueryObserver(client, { ...options, queryKey, select: undefined, enabled: false }).subscribe(() => {}),
    )
    return () => ends.forEach((end) => end())
  }, [client])
  return null
}
