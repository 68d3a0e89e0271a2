import { useCallback, useEffect, useRef } from 'react'

/** Whether the screen is still there once a request has ended. Only the open tab is mounted, and only it may navigate. */
export function useIsMounted(): () => boolean {
  const isMounted = useRef(false)
  useEffect(() => {
    isMounted.current = true
    return () => {
      isMounted.current = false
    }
  }, [])
  return useCallback(() => isMounted.current, [])
}
