import { latinKey } from '@quorvel/core/shortcuts/latin-key.ts'
import { isArrowWidgetTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useKeyDown } from '@quorvel/core/shortcuts/use-key-down.ts'
import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'
import { useEffect, useRef } from 'react'
import { useIssuePeekActions, useIssuePeekColumns, useIssuePeekPosition } from './peek-contexts.ts'
import { isPlainPageKey } from './page-keys.ts'
import { findIssueElement, useShowIssue } from './show-issue.ts'
import { ARROW_STEPS, isSideways, LETTER_STEPS, stepFrom } from './steps.ts'
import { useIssuePeekPrefetch } from './use-issue-peek-prefetch.ts'

interface IssuePeekFollowProps {
  issueId: string
  panel: HTMLElement
}

/**
 * Mounted while the side peek is open. Handles its keys, prefetches the neighbouring issues, and keeps the open issue's
 * card or row in view.
 */
export function IssuePeekFollow({ issueId, panel }: IssuePeekFollowProps) {
  const position = useIssuePeekPosition()
  useIssuePeekPrefetch(issueId, position)
  usePeekKeys(panel)
  useIssueInView(issueId, panel)
  return null
}

function usePeekKeys(panel: HTMLElement) {
  const actions = useIssuePeekActions()
  const position = useIssuePeekPosition()
  const columns = useIssuePeekColumns()
  const wasPressedInside = useRef(false)
  useEffect(() => {
    const onPointerDown = ({ target }: PointerEvent) => {
      wasPressedInside.current = target instanceof Node && panel.contains(target)
    }
    document.addEventListener('pointerdown', onPointerDown, true)
    return () => document.removeEventListener('pointerdown', onPointerDown, true)
  }, [panel])
  useKeyDown((event) => {
    if (!isPlainPageKey(event)) return
    if (event.key === 'Escape') {
      event.preventDefault()
      actions?.close()
      return
    }
    const isTaken =
      wasPressedInside.current || panel.contains(event.target as Node | null) || isArrowWidgetTarget(event.target)
    const step = LETTER_STEPS[latinKey(event).toLowerCase()] ?? (isTaken ? undefined : ARROW_STEPS[event.key])
    if (!step) return
    const targetId = stepFrom(position, step)
    if (targetId !== null) actions?.open(targetId)
    else if (!isSideways(step) || !columns || columns.length < 2) return
    event.preventDefault()
  })
}

/** The minimum distance between the panel and the open issue's card, in pixels. */
const GAP = 16

/** Scrolls the open issue's card or row into view, so that the panel doesn't cover it. */
function useIssueInView(issueId: string, panel: HTMLElement) {
  const show = useShowIssue()
  const position = useIssuePeekPosition()
  const shown = useRef<{ issueId: string; element: HTMLElement; scroller: Element | null } | null>(null)
  useEffect(() => {
    const host = panel.parentElement
    if (!show || !host) return undefined
    const element = findIssueElement(host, issueId)
    const last = shown.current
    // A row that was scrolled away stays there. After a change of the layout, the new view has to show it once.
    const wasShown = last?.issueId === issueId && last.scroller?.isConnected !== false
    if (element ? element === last?.element : !position?.index || wasShown) return undefined
    return show(issueId, (found) => {
      shown.current = { issueId, element: found, scroller: found.closest('[data-tab-scroll-root]') }
      uncover(found, host, panel)
    })
  }, [show, issueId, position, panel])
}

/** Scrolls the board sideways if the panel covers the card. */
function uncover(element: HTMLElement, host: HTMLElement, panel: HTMLElement) {
  const board = element.closest('[data-board-scroller]')
  // The panel's final position. Its bounding box would be wrong while the panel slides in.
  const panelLeft = host.getBoundingClientRect().left + panel.offsetLeft
  const covered = element.getBoundingClientRect().right - (panelLeft - GAP)
  if (board && covered > 0) board.scrollBy({ left: covered, behavior: prefersReducedMotion() ? 'auto' : 'smooth' })
}
