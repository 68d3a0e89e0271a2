/*
 * The controls in the header of the side peek. One group steps through the order that the view has
 * published and shows the place in it, the other links to the full page and closes the peek. Both
 * act through the context's actions, so the host's state decides what the panel shows next.
 */
import { useIssueRouteRef } from '@quorvel/core/issues/refs/cached-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ChevronDown, ChevronUp, Maximize2, X } from 'lucide-react'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useIssuePeekActions, useIssuePeekPosition } from './peek-contexts.ts'

/**
 * These chords are only displayed here. `usePeekKeys` handles the keys, with the letters from
 * `LETTER_STEPS`, so a change there has to be repeated here.
 */
const PREV_KEY = createShortcutChord('K')
const NEXT_KEY = createShortcutChord('J')
const CLOSE_KEY = createShortcutChord('Escape')

/**
 * Buttons for the previous and next issue. A separate component, so that only these rerender when the order of the view
 * changes.
 */
export function IssuePeekNav() {
  const { t } = useT('issues')
  const actions = useIssuePeekActions()
  const position = useIssuePeekPosition()
  // Called while rendering, and returns the click handler for that neighbour. Without a neighbour
  // the handler does nothing, and the button is disabled too.
  const go = (issueId: string | null | undefined) => () => {
    if (issueId) actions?.open(issueId)
  }
  // The counter is left out when the index is null, after the issue has left the view. The index
  // starts at 1, so the check never renders a stray 0.
  return (
    <div className="flex items-center">
      <IconButton
        label={t(($) => $.peek.previous)}
        shortcut={<ShortcutKeycaps shortcut={PREV_KEY} decorative />}
        tooltipSide="bottom"
        disabled={!position?.prevId}
        onClick={go(position?.prevId)}
      >
        <ChevronUp />
      </IconButton>
      <IconButton
        label={t(($) => $.peek.next)}
        shortcut={<ShortcutKeycaps shortcut={NEXT_KEY} decorative />}
        tooltipSide="bottom"
        disabled={!position?.nextId}
        onClick={go(position?.nextId)}
      >
        <ChevronDown />
      </IconButton>
      {position?.index && (
        <span className="ml-1 text-caption text-faint-foreground tabular-nums">
          {position.index} / {position.total}
        </span>
      )}
    </div>
  )
}

/**
 * Takes the id as a prop instead of from the context, which is already null while the panel fades
 * out.
 */
export function IssuePeekTrailingActions({ issueId }: { issueId: string }) {
  const { t } = useT('issues')
  const actions = useIssuePeekActions()
  const paths = useWorkspacePaths()
  const routeRef = useIssueRouteRef(useWorkspaceId(), issueId)
  return (
    <div className="flex items-center">
      <IconButton
        label={t(($) => $.peek.open_full_page)}
        tooltipSide="bottom"
        render={<AppLink href={paths.issueDetail(routeRef)} newTabTitle={routeRef} />}
      >
        <Maximize2 />
      </IconButton>
      <IconButton
        label={t(($) => $.peek.close)}
        shortcut={<ShortcutKeycaps shortcut={CLOSE_KEY} decorative />}
        tooltipSide="bottom"
        onClick={actions?.close}
      >
        <X />
      </IconButton>
    </div>
  )
}
