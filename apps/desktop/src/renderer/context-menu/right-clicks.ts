import { useEffect } from 'react'

/** The latest right-click as the page saw it. The main process reports the same click a moment later. */
export interface LastContextMenuEvent {
  x: number
  y: number
  at: number
  target: Element | null
  selectedText: string
}

/** An older click can't be the one that the main process reports. One second allows for a busy page. */
const POINT_MAX_AGE_MS = 1000

let latest: LastContextMenuEvent | undefined

const record = ({ clientX: x, clientY: y, target }: MouseEvent) => {
  latest = {
    x,
    y,
    at: performance.now(),
    target: target instanceof Element ? target : null,
    selectedText: String(document.getSelection() ?? ''),
  }
}

/** Records every right-click, including those that a component handles itself. */
export function useRightClickRecorder(): void {
  useEffect(() => {
    window.addEventListener('contextmenu', record, { capture: true })
    return () => window.removeEventListener('contextmenu', record, { capture: true })
  }, [])
}

/** Returns the click that belongs to the main process's current request, if the page saw it. */
export const freshRightClick = (): LastContextMenuEvent | undefined =>
  latest && performance.now() - latest.at < POINT_MAX_AGE_MS ? latest : undefined
