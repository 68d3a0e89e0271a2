import type { CSSProperties } from 'react'

// Read by the desktop shell, and ignored by browsers.
const draggable = { WebkitAppRegion: 'drag' } as CSSProperties

/**
 * A draggable title bar area for screens without the usual frame, with room for the system's window buttons. It is part of the layout and
 * covers no content.
 */
export const DragStrip = () => <div aria-hidden className="h-12 shrink-0" style={draggable} />
