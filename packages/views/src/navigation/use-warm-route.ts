import { warmAtIdle } from '@quorvel/core/lib/warm-at-idle.ts'
import { useEffect } from 'react'
import { useNavigationActions } from './navigation-context.tsx'

const warmed = new Set<string>()

/** Preloads a route's code once, when the browser is idle. Windows that load all code at startup have no `prefetch`. */
export function useWarmRoute(kind: 'doc' | 'issue', href: string | null | undefined): void {
  const { prefetch } = useNavigationActions()
  useEffect(() => {
    if (!href || !prefetch || warmed.has(kind)) return undefined
    const warm = async () => {
      if (warmed.has(kind)) return
      warmed.add(kind)
      prefetch(href)
    }
    return warmAtIdle([href], warm, { timeout: 3000, delay: 1500 })
  }, [kind, href, prefetch])
}
