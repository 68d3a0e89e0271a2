import type { CSSProperties } from 'react'

/** Moves the desktop window when it is dragged. Browsers ignore this. */
export const dragsWindow = { WebkitAppRegion: 'drag' } as CSSProperties

/** For controls on such an area, which would otherwise receive no clicks. */
export const receivesClicks = { WebkitAppRegion: 'no-drag' } as CSSProperties
