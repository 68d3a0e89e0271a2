/*
 * Derives the minimap's threads from the timeline and renders them through a portal into an
 * element that the page owns. An item with an entry becomes one thread, joined with its replies,
 * participants and resolution, while activity groups and items without an entry are skipped. As
 * long as the page's element is null, nothing is rendered.
 */
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { collectThreadParticipants, deriveThreadResolution } from '@quorvel/core/issues/timeline/thread-resolution.ts'
import type { RepliesByThread, TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import { useMemo } from 'react'
import { createPortal } from 'react-dom'
import type { MinimapThread } from './build-items.ts'
import { ThreadMinimap, type ThreadMinimapProps } from './thread-minimap.tsx'

/** The landmarks above the timeline, which the page provides. */
export interface MinimapPlace extends Pick<ThreadMinimapProps, 'description' | 'subIssues'> {
  /** The element that the minimap renders into, over the right edge of the scroll container. */
  element: HTMLElement | null
}

interface TimelineMinimapProps {
  place: MinimapPlace
  items: readonly TimelineItem[]
  threadReplies: RepliesByThread
  scroller: HTMLElement | null
  onJump: (commentId: string) => void
}

/**
 * Shared, so that a thread without replies gets the same array each time the threads are derived.
 */
const noReplies: readonly TimelineEntry[] = []

/** Renders the minimap into the page's element for it. */
export function TimelineMinimap({ place, items, threadReplies, scroller, onJump }: TimelineMinimapProps) {
  // The array keeps its identity while both inputs do, which spares the minimap from rebuilding
  // its items on each render.
  const threads = useMemo(
    () =>
      items.flatMap((item): MinimapThread[] => {
        if (item.kind === 'activity-group' || !item.entry) return []
        const { entry } = item
        const replies = threadReplies.get(entry.id) ?? noReplies
        // Any kind but `none` counts as resolved. Only `reply` supplies an id, which puts the
        // resolution badge on that reply's row.
        const resolution = deriveThreadResolution(entry, replies)
        return [
          {
            id: entry.id,
            entry,
            replies,
            participants: collectThreadParticipants(entry, replies),
            resolved: resolution.kind !== 'none',
            resolutionReplyId: resolution.kind === 'reply' ? resolution.resolutionId : undefined,
          },
        ]
      }),
    [items, threadReplies],
  )
  const { element, ...landmarks } = place
  return (
    element &&
    createPortal(
      <ThreadMinimap {...landmarks} threads={threads} scrollContainerEl={scroller} onJump={onJump} />,
      element,
    )
  )
}
