import { useSyncExternalStore } from 'react'

const narrow = () => matchMedia('(width < 48rem)')
const subscribe = (listener: () => void) => {
  const query = narrow()
  query.addEventListener('change', listener)
  return () => query.removeEventListener('change', listener)
}

/** Whether the window is narrower than the medium breakpoint. */
export const useIsMobile = (): boolean => useSyncExternalStore(subscribe, () => narrow().matches)
