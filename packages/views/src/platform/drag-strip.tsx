import type { CSSProperties } from 'react'

// The shell reads this property; in a browser it means nothing.
const draggable = { WebkitAppRegion: 'drag' } as CSSProperties

/**
 * Keeps a window draggable whose screen fills it without the usual frame, and leaves room for the system's window buttons. It
 * takes its place in the layout and covers nothing.
 */
export const DragStrip = () => <div aria-hidden className="h-12 shrink-0" style={draggable} />
