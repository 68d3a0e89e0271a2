import { useMediaQuery } from './use-media-query.ts'

/** Whether the window is too narrow for the normal layout. */
export const useIsMobile = (): boolean => useMediaQuery('(width < 48rem)')
