/*
 * Holds the state of the side peek: which issue is open and the order of the view around it. A
 * view inside publishes its columns through the actions, the position of the open issue is derived
 * from them, and contexts pass both to the panel and the cards. Closing sets the id to null at
 * once, while a second id keeps the panel mounted until it has faded.
 */
import { UI_MOTION_DURATION } from '@quorvel/ui/lib/motion.ts'
import { useCallback, useEffect, useRef, useState, type CSSProperties, type ReactNode } from 'react'
import type { IssueColumns } from './issue-columns.ts'
import {
  IssuePeekActionsContext,
  IssuePeekColumnsContext,
  IssuePeekIdContext,
  IssuePeekPositionContext,
  type IssuePeekActions,
  type RevealIssue,
} from './peek-contexts.ts'
import { IssuePeekPanel } from './issue-peek-panel.tsx'
import { showIssue, ShowIssueContext, type ShowIssue } from './show-issue.ts'
import { useHoveredPeekKey } from './use-hovered-peek-key.ts'
import { useIssuePosition } from './use-issue-position.ts'

/** The width of the panel. The board reserves the same space after its last column. */
const width = { '--issue-peek-width': '520px' } as CSSProperties

/** Lets the issues inside it open in a side peek, a panel over the right edge of the page. */
export function IssuePeekHost({ children }: { children: ReactNode }) {
  const host = useRef<HTMLDivElement>(null)
  const reveal = useRef<RevealIssue>(undefined)
  const [peekedId, setPeekedId] = useState<string | null>(null)
  const [columns, setColumns] = useState<IssueColumns | null>(null)
  // The actions are created once, so they must not read `peekedId` from a render. `toggle` gets
  // the current id from the updater instead.
  const [actions] = useState<IssuePeekActions>(() => ({
    open: setPeekedId,
    toggle: (issueId) => setPeekedId((current) => (current === issueId ? null : issueId)),
    close: () => setPeekedId(null),
    publishColumns: (next, revealNext) => {
      // A ref is enough, because nothing rendered depends on it. `showIssue` reads it again in
      // each frame, so it uses the latest function even while it waits.
      reveal.current = revealNext
      setColumns(next)
    },
  }))
  const show: ShowIssue = useCallback((issueId, then) => showIssue(host.current, reveal, issueId, then), [])
  const position = useIssuePosition(columns, peekedId)
  const goOnAfterDelete = (deletedId: string) => {
    // Ignores the deletion if the peek shows another issue by now. With neither a next nor a
    // previous issue the id becomes null, which closes the peek.
    if (deletedId === peekedId) setPeekedId(position?.nextId ?? position?.prevId ?? null)
  }

  const hover = useHoveredPeekKey(actions)
  const shownId = useShownUntilFaded(peekedId)
  return (
    <IssuePeekActionsContext value={actions}>
      <IssuePeekIdContext value={peekedId}>
        <IssuePeekPositionContext value={position}>
          <IssuePeekColumnsContext value={columns}>
            <ShowIssueContext value={show}>
              <div
                ref={host}
                {...hover}
                data-peek-open={peekedId === null ? undefined : ''}
                style={width}
                className="relative isolate flex h-full min-h-0 min-w-0 flex-1 flex-col"
              >
                {children}
                {shownId !== null && (
                  <IssuePeekPanel issueId={shownId} isLeaving={peekedId === null} onDelete={goOnAfterDelete} />
                )}
              </div>
            </ShowIssueContext>
          </IssuePeekColumnsContext>
        </IssuePeekPositionContext>
      </IssuePeekIdContext>
    </IssuePeekActionsContext>
  )
}

/** Returns the id of the peeked issue. After closing, keeps returning the last one until the panel has faded out. */
function useShownUntilFaded(peekedId: string | null): string | null {
  const [shownId, setShownId] = useState(peekedId)
  // Set during rendering, so React renders again before it shows the old issue. The comparison
  // stops this from repeating.
  if (peekedId !== null && shownId !== peekedId) setShownId(peekedId)
  // Opening an issue during the fade clears the timer, which would otherwise remove the newly
  // opened panel.
  useEffect(() => {
    if (peekedId !== null) return undefined
    const timer = setTimeout(() => setShownId(null), UI_MOTION_DURATION.fast * 1000)
    return () => clearTimeout(timer)
  }, [peekedId])
  return shownId
}
