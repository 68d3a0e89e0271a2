import { startTransition, useEffect, useState } from 'react'

/**
 * False until a component's first frame has been painted, so that it can mount less important parts afterwards.
 * `useDeferredValue` is no substitute: React may start on them before the paint. Pass `atOnce` when the first frame
 * needs everything.
 */
export function useIsPainted(atOnce = false): boolean {
  const [isPainted, setPainted] = useState(atOnce)
  useEffect(() => {
    if (isPainted) return undefined
    let timer: ReturnType<typeof setTimeout> | undefined
    const frame = requestAnimationFrame(() => (timer = setTimeout(() => startTransition(() => setPainted(true)))))
    return () => {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
    }
  }, [isPainted])
  return isPainted
}
