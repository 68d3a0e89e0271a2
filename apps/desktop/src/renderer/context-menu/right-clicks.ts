import { useEffect } from 'react'

/** What the page saw of the latest right-click. The main process tells about the same one a moment later. */
export interface RightClick {
  x: number
  y: number
  at: number
  target: Element | null
  selectedText: string
}

/** A busy page hears of its click late; an older one was another click. */
const POINT_MAX_AGE_MS = 1000

let latest: RightClick | undefined

const record = ({ clientX: x, clientY: y, target }: MouseEvent) => {
  latest = {
    x,
    y,
    at: performance.now(),
    target: target instanceof Element ? target : null,
    selectedText: String(document.getSelection() ?? ''),
  }
}

/** Remembers every right-click of the page, also those that a screen answers itself. */
export function useRightClickRecorder(): void {
  useEffect(() => {
    window.addEventListener('contextmenu', record, { capture: true })
    return () => window.removeEventListener('contextmenu', record, { capture: true })
  }, [])
}

/** The click that a request from the main process is about, if the page saw it. */
export const freshRightClick = (): RightClick | undefined =>
  latest && performance.now() - latest.at < POINT_MAX_AGE_MS ? latest : undefined
