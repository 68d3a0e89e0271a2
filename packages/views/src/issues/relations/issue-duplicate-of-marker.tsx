/*
 * Renders a compact link from a duplicate to its original, in one of two forms that look the same.
 * Normally it is an anchor; inside another link it is a span with the link role, which has to
 * handle click, middle click and Enter itself. Both forms share the styles, the content, the press
 * handlers and the tooltip text, and lead to the same path.
 */
import { isDuplicateIssue } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import { CornerUpRight } from 'lucide-react'
import type { SyntheticEvent } from 'react'
import { rowLinkInteractiveProps } from '../../layout/collection-list/row-link-interactive.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { resolveClickIntent, type ClickIntent } from '../../navigation/click-intent.ts'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'

type Original = NonNullable<Issue['duplicate_of']>

export interface DuplicateOfProps {
  original: Original
  className?: string
}

export interface IssueDuplicateOfMarkerProps {
  issue: Pick<Issue, 'status' | 'duplicate_of'>
  /** Set if the surrounding row or card is a link. The marker is then not an `<a>`, because links can't be nested. */
  insideLink?: boolean
  className?: string
}

/** The link from a duplicate issue to its original. */
export function IssueDuplicateOfMarker({ issue, insideLink = false, className }: IssueDuplicateOfMarkerProps) {
  if (!issue.duplicate_of || !isDuplicateIssue(issue)) return null
  const Marker = insideLink ? DuplicateOfControl : DuplicateOfAnchor
  return <Marker original={issue.duplicate_of} className={className} />
}

const look =
  'inline-flex flex-none cursor-pointer items-center gap-0.5 rounded-xs font-mono text-caption text-muted-foreground hover:underline'

/** Stops a press on the marker from also pressing or dragging the row that contains it. */
const press = { onMouseDown: stopPropagation, onPointerDown: stopPropagation }

/**
 * Serves as the accessible name too, because the visible content is just the identifier. For QRV-7
 * it gives "Duplicate of QRV-7 The first".
 */
function useMarkerTooltip({ identifier, title }: Original): string {
  const { t } = useT('issues')
  return `${t(($) => $.duplicates.banner_prefix)} ${identifier} ${title}`
}

const content = ({ identifier }: Original) => (
  <>
    <CornerUpRight size={12} aria-hidden />
    <span translate="no">{identifier}</span>
  </>
)

export function DuplicateOfAnchor({ original, className }: DuplicateOfProps) {
  const paths = useWorkspacePaths()
  const tooltip = useMarkerTooltip(original)
  return (
    <DeferredTooltip
      content={tooltip}
      trigger={
        <AppLink
          href={paths.issueDetail(issueRouteRef(original))}
          newTabTitle={original.identifier}
          aria-label={tooltip}
          className={cn(look, className)}
          {...press}
          {...rowLinkInteractiveProps}
        >
          {content(original)}
        </AppLink>
      }
    />
  )
}

export function DuplicateOfControl({ original, className }: DuplicateOfProps) {
  const paths = useWorkspacePaths()
  const navigate = useIntentNavigate()
  const tooltip = useMarkerTooltip(original)
  // The marker sits inside a link here. `preventDefault` keeps the browser from following that
  // outer link, and `stopPropagation` keeps the row's own handlers from acting on the same event.
  // Without them, one click could open the duplicate as well as the original.
  const go = (event: SyntheticEvent, intent: ClickIntent) => {
    event.preventDefault()
    event.stopPropagation()
    navigate(paths.issueDetail(issueRouteRef(original)), intent, original.identifier)
  }
  return (
    <DeferredTooltip
      content={tooltip}
      trigger={
        <span
          role="link"
          tabIndex={0}
          aria-label={tooltip}
          className={cn(look, className)}
          {...press}
          onClick={(event) => go(event, resolveClickIntent(event))}
          onAuxClick={(event) => {
            // `auxclick` also fires for the right button, which must keep its context menu, so
            // only button 1, the middle one, navigates.
            if (event.button === 1) go(event, 'background-tab')
          }}
          onKeyDown={(event) => {
            // A focused span gets no click from Enter, as an anchor would, so the key is handled
            // here. Other keys pass through untouched.
            if (event.key === 'Enter') go(event, 'push')
          }}
        >
          {content(original)}
        </span>
      }
    />
  )
}
