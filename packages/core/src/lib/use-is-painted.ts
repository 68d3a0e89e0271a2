import { startTransition, useEffect, useState } from 'react'

/**
 * False for a component's first picture, so that it can leave out what nobody misses in it. With a deferred value React may begin
 * on the rest before the browser has painted. `atOnce` is for a first picture that needs all.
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
