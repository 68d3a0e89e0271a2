import { dragItem } from '@quorvel/ui/drag/marks.ts'
import { memo, type KeyboardEvent } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { useControlsDeferred } from '../surface/facts/scroll-motion.tsx'
import { useIssueFacts } from '../surface/facts/use-issue-facts.ts'
import type { BoardCardContentProps } from './board-card-content.tsx'
import { CardFace } from './card-face.tsx'

export interface DraggableBoardCardProps extends Omit<BoardCardContentProps, 'editable'> {
  /** Whether the cards are sorted by a field, so that others can't be dropped next to this one. */
  disableSorting?: boolean
}

/** An issue's card on a board. It only re-renders when something that it shows has changed. */
export const DraggableBoardCard = memo(function DraggableBoardCard({
  issue,
  childProgress,
  project,
  disableSorting = false,
}: DraggableBoardCardProps) {
  const facts = useIssueFacts(issue.id)
  const controlsDeferred = useControlsDeferred()
  const { linkOf, togglePeek, openMenu, change } = facts.page.actions
  const onKeyDown = (event: KeyboardEvent) => {
    const { target, currentTarget, repeat } = event
    // Key events from pickers and open popups inside the card bubble here too, and must be ignored.
    const isOwn = target === currentTarget || (target instanceof HTMLAnchorElement && currentTarget.contains(target))
    if (event.key !== ' ' || repeat || !isOwn) return
    event.preventDefault()
    togglePeek?.(issue.id)
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- the link in it does the same by itself
    <div
      {...dragItem(issue.id, { isTarget: !disableSorting, isDisabled: !change })}
      data-board-card=""
      data-peek-target={issue.id}
      data-peeked={facts.isPeeked ? '' : undefined}
      data-cursor={facts.isCursor ? '' : undefined}
      tabIndex={-1}
      className="group/card rounded-board-card outline-none select-none data-dragged:opacity-30 data-dragged:[&>*]:pointer-events-none"
      onContextMenu={(event) => openMenu(issue, event)}
      onKeyDown={togglePeek ? onKeyDown : undefined}
    >
      <AppLink {...linkOf(issue)} className="block rounded-board-card focus-inset">
        <CardFace
          issue={issue}
          facts={facts}
          childProgress={childProgress}
          project={project}
          editable={!controlsDeferred}
        />
      </AppLink>
    </div>
  )
})
