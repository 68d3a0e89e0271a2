import { useEffect } from 'react'
import { useNavigationActions } from './navigation-context.tsx'

const warmed = new Set<string>()

/** Preloads a route's code once, when the browser is idle. Windows that load all code at startup have no `prefetch`. */
export function useWarmRoute(kind: 'doc' | 'issue', href: string | null | undefined): void {
  const { prefetch } = useNavigationActions()
  useEffect(() => {
    if (!href || !prefetch || warmed.has(kind)) return undefined
    const warm = () => {
      if (warmed.has(kind)) return
      warmed.add(kind)
      prefetch(href)
    }
    if (typeof requestIdleCallback === 'function') {
      const handle = requestIdleCallback(warm, { timeout: 3000 })
      return () => cancelIdleCallback(handle)
    }
    const timer = setTimeout(warm, 1500)
    return () => clearTimeout(timer)
  }, [kind, href, prefetch])
}
