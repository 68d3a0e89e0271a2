import type { CSSProperties } from 'react'

/** A style for areas that move the desktop window when they are dragged. Browsers ignore it. */
export const dragsWindow = { WebkitAppRegion: 'drag' } as CSSProperties

/** A style for controls in an area that moves the window. Without it, they would receive no clicks. */
export const receivesClicks = { WebkitAppRegion: 'no-drag' } as CSSProperties
