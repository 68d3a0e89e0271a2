import { dragsWindow } from './window-drag.ts'

/**
 * A draggable title bar area for screens without the usual frame, with room for the system's window buttons. It is part of the layout and
 * covers no content.
 */
export const DragStrip = () => <div aria-hidden className="h-12 shrink-0" style={dragsWindow} />
