import { createContext, use } from 'react'
import { PEEK_TARGET_ATTR } from './peek-marks.ts'
import type { RevealIssue } from './peek-contexts.ts'

/**
 * Scrolls an issue's card or row into view, by as little as possible, and then passes the element to `then`. A virtual
 * list may have to render it first. The returned function stops waiting for that.
 */
export type ShowIssue = (issueId: string, then?: (element: HTMLElement) => void) => () => void

/** Provided by `IssuePeekHost`. */
export const ShowIssueContext = createContext<ShowIssue | null>(null)
export const useShowIssue = (): ShowIssue | null => use(ShowIssueContext)

/** How many frames to wait for a virtual list to render the element. Rows that load above it can move it meanwhile. */
const MOST_FRAMES = 60

export const findIssueElement = (host: HTMLElement | null, issueId: string): HTMLElement | null =>
  host?.querySelector<HTMLElement>(`[${PEEK_TARGET_ATTR}="${CSS.escape(issueId)}"]`) ?? null

export function showIssue(
  host: HTMLElement | null,
  reveal: { readonly current: RevealIssue | undefined },
  issueId: string,
  then?: (element: HTMLElement) => void,
): () => void {
  let frame = 0
  const look = (framesLeft: number) => {
    const element = findIssueElement(host, issueId)
    if (element) {
      element.scrollIntoView({ block: 'nearest', inline: 'nearest' })
      then?.(element)
    } else if (framesLeft > 0) {
      reveal.current?.(issueId)
      frame = requestAnimationFrame(() => look(framesLeft - 1))
    }
  }
  look(MOST_FRAMES)
  return () => cancelAnimationFrame(frame)
}
