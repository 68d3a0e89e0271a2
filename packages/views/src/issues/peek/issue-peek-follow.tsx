import { latinKey } from '@quorvel/core/shortcuts/latin-key.ts'
import { isArrowWidgetTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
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
  const latest = useLatest({ actions, position, columns })
  useEffect(() => {
    let wasPressedInside = false
    const onPointerDown = ({ target }: PointerEvent) => {
      wasPressedInside = target instanceof Node && panel.contains(target)
    }
    const onKeyDown = (event: KeyboardEvent) => {
      if (!isPlainPageKey(event)) return
      const { actions: peek, position: place, columns: order } = latest.current
      if (event.key === 'Escape') {
        event.preventDefault()
        peek?.close()
        return
      }
      const isTaken =
        wasPressedInside || panel.contains(event.target as Node | null) || isArrowWidgetTarget(event.target)
      const step = LETTER_STEPS[latinKey(event).toLowerCase()] ?? (isTaken ? undefined : ARROW_STEPS[event.key])
      if (!step) return
      const targetId = stepFrom(place, step)
      if (targetId !== null) peek?.open(targetId)
      else if (!isSideways(step) || !order || order.length < 2) return
      event.preventDefault()
    }
    document.addEventListener('pointerdown', onPointerDown, true)
    document.addEventListener('keydown', onKeyDown)
    return () => {
      document.removeEventListener('pointerdown', onPointerDown, true)
      document.removeEventListener('keydown', onKeyDown)
    }
  }, [panel, latest])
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
