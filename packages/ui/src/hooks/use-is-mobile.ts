import { useMediaQuery } from './use-media-query.ts'

/** Whether the window is narrower than the medium breakpoint. */
export const useIsMobile = (): boolean => useMediaQuery('(width < 48rem)')
