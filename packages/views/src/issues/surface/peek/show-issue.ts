import { createContext, use } from 'react'
import { PEEK_TARGET_ATTR } from '../../peek/peek-marks.ts'
import type { RevealIssue } from '../../peek/peek-contexts.ts'

/**
 * Scrolls an issue's card or row into view, by as little as possible, and then hands it over. The answer gives up waiting for one that is
 * still to be drawn.
 */
export type ShowIssue = (issueId: string, then?: (element: HTMLElement) => void) => () => void

/** Given by the host of the side peek, who knows the view inside it. */
export const ShowIssueContext = createContext<ShowIssue | null>(null)
export const useShowIssue = (): ShowIssue | null => use(ShowIssueContext)

/** A view that draws only what can be seen has drawn the rest by then. */
const MOST_FRAMES = 20

export const findIssueElement = (host: HTMLElement | null, issueId: string): HTMLElement | null =>
  host?.querySelector<HTMLElement>(`[${PEEK_TARGET_ATTR}="${CSS.escape(issueId)}"]`) ?? null

export function showIssue(
  host: HTMLElement | null,
  reveal: RevealIssue | undefined,
  issueId: string,
  then?: (element: HTMLElement) => void,
): () => void {
  let frame = 0
  const look = (framesLeft: number) => {
    const element = findIssueElement(host, issueId)
    if (element) {
      element.scrollIntoView({ block: 'nearest', inline: 'nearest' })
      then?.(element)
    } else if (framesLeft > 0) frame = requestAnimationFrame(() => look(framesLeft - 1))
  }
  if (!findIssueElement(host, issueId)) reveal?.(issueId)
  look(MOST_FRAMES)
  return () => cancelAnimationFrame(frame)
}
