/*
 * Draws the cards of a column in one of two ways: up to 30 are plain elements, and from 31 on
 * Virtuoso draws those near the visible part, using the column's own scroller. Both ways use the
 * same card and end with the same footer. The floor and the cards take turns in giving the column
 * its height: it is released once cards are there, and set again when they unmount.
 */
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { memo, useCallback, useLayoutEffect, useState, type ReactNode, type Ref, type RefObject } from 'react'
import { Virtuoso, type VirtuosoHandle } from 'react-virtuoso'
import { DraggableBoardCard } from '../../card/draggable-board-card.tsx'

/** Up to this many cards are all drawn. */
export const BOARD_VIRTUALIZE_THRESHOLD = 30
/** Cards that a longer column begins with. */
export const BOARD_SEED_COUNT = 10
export const BOARD_CARD_ESTIMATED_HEIGHT = 110
const OVERSCAN = 300

export interface ColumnCardsProps {
  issues: readonly Issue[]
  childProgressMap: ReadonlyMap<string, ChildProgress>
  projectMap: ReadonlyMap<string, Project>
  projectId?: string
  disableSorting: boolean
  footer?: ReactNode
  /** Scrolls a long column to a card. */
  list: Ref<VirtuosoHandle>
  /** Holds the column open while there are no cards in it. */
  floor: RefObject<HTMLElement | null>
}

/** The cards of a column, from the moment when it comes near to what can be seen. */
export const ColumnCards = memo(function ColumnCards(props: ColumnCardsProps) {
  const { issues, childProgressMap, projectMap, projectId, disableSorting, footer, list, floor } = props
  // Virtuoso needs the scroller as an element, which is found only once the wrapper is in the
  // document. Until then a long column draws nothing inside it.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const findScroller = useCallback(
    (element: HTMLElement | null) => setScroller(element?.closest<HTMLElement>('[data-tab-scroll-root]') ?? null),
    [],
  )
  const isLong = issues.length > BOARD_VIRTUALIZE_THRESHOLD
  // Virtuoso calls this at each change of its height; removing a height that is already gone does
  // nothing.
  const releaseFloor = useCallback(() => floor.current?.style.removeProperty('height'), [floor])
  // In a layout effect, so that the floor goes before the browser paints the cards. A long column
  // waits for Virtuoso to report a height instead.
  useLayoutEffect(() => {
    if (!isLong) releaseFloor()
  }, [isLong, releaseFloor])
  // The cleanup runs before the cards leave the document, so scrollHeight still includes them and
  // the emptied column keeps its height and scroll position.
  useLayoutEffect(() => {
    const element = floor.current!
    return () => element.style.setProperty('height', `${element.parentElement!.scrollHeight}px`)
  }, [floor])

  const card = (issue: Issue) => (
    <div className="pb-1.5">
      <DraggableBoardCard
        issue={issue}
        childProgress={childProgressMap.get(issue.id)}
        project={issue.project_id === projectId ? undefined : projectMap.get(issue.project_id ?? '')}
        disableSorting={disableSorting}
      />
    </div>
  )
  return (
    <div ref={findScroller}>
      {!isLong && (
        <>
          {issues.map((issue) => (
            <div key={issue.id}>{card(issue)}</div>
          ))}
          {footer}
        </>
      )}
      {isLong && scroller && (
        <Virtuoso
          ref={list}
          customScrollParent={scroller}
          data={issues}
          context={footer}
          components={withFooter}
          initialItemCount={Math.min(issues.length, BOARD_SEED_COUNT)}
          defaultItemHeight={BOARD_CARD_ESTIMATED_HEIGHT}
          increaseViewportBy={OVERSCAN}
          computeItemKey={(_index, { id }) => id}
          itemContent={(_index, issue) => card(issue)}
          totalListHeightChanged={releaseFloor}
        />
      )}
    </div>
  )
})

/**
 * Made once, outside the component: a new Footer type on each render would have React mount the
 * footer anew. The element itself comes through Virtuoso's context.
 */
const withFooter = { Footer: ({ context }: { context: ReactNode }) => context }
