import { useCollapsedThreads, useExpandedResolvedThreads } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { createPortal } from 'react-dom'
import { type TimelineRows, unfoldTo } from '../../timeline/position/find-row.ts'
import type { useTimelinePosition } from '../../timeline/position/use-timeline-position.ts'
import { threadContent } from '../../timeline/rows/row-content.ts'
import { FindBar } from './find-bar.tsx'
import { createFindUnits } from './find-units.ts'
import type { SearchableTimeline } from './page-search.ts'
import { useRequestedFind } from './requested-find.ts'
import { toSearchText } from './search-text.ts'
import { useInPageFind } from './use-in-page-find.ts'

interface TimelineFindProps {
  issueId: string
  rows: TimelineRows
  scroller: HTMLElement | null
  /** The element that holds the bar, at the right edge of the scroll area. */
  place: HTMLElement
  scrollTo: ReturnType<typeof useTimelinePosition>['scrollTo']
}

const noUnits: SearchableTimeline['units'] = []
const noThreads: ReadonlySet<string> = new Set()

/** Unfolds all threads that contain a text, because the find bar doesn't search folded ones. */
function unfoldThreadsWith(text: string, issueId: string, rows: TimelineRows): void {
  for (const item of rows.items) {
    if (item.kind === 'activity-group' || !item.entry) continue
    const { entry } = item
    const folds = { collapsed: noThreads, expandedResolved: new Set([entry.id]) }
    const content = threadContent(item.id, entry, rows.threadReplies, rows.runs, folds)
    if (content.shape !== 'thread') continue
    for (const { key, markdown } of content.bodies)
      if (toSearchText(markdown).toLowerCase().includes(text.toLowerCase())) unfoldTo(issueId, key, item, rows)
  }
}

/** The find bar of an issue's page. */
export function TimelineFind({ issueId, rows, scroller, place, scrollTo }: TimelineFindProps) {
  const collapsed = useCollapsedThreads(issueId)
  const expandedResolved = useExpandedResolvedThreads(issueId)
  const [build] = useState(createFindUnits)
  const [isNeeded, setNeeded] = useState(false)
  const { items, threadReplies, runs } = rows
  const timeline = useMemo(
    (): SearchableTimeline => ({
      units: isNeeded ? build(items, threadReplies, runs, { collapsed, expandedResolved }) : noUnits,
      root: () => scroller?.querySelector('[data-timeline]') ?? null,
      reveal(unit, onSettled) {
        let isTakenOver = false
        const stop = scrollTo(unit.anchorId, {
          onUserCancel: () => (isTakenOver = true),
          onComplete: () => isTakenOver || onSettled(),
        })
        return () => stop?.()
      },
    }),
    [isNeeded, build, items, threadReplies, runs, collapsed, expandedResolved, scroller, scrollTo],
  )
  const find = useInPageFind(scroller, timeline)
  if (find.open !== isNeeded) setNeeded(find.open)
  const isRequested = useRequestedFind((request) => request.issueId === issueId) && items.length > 0
  const findRequested = useEffectEvent(() => {
    const { text } = useRequestedFind.getState()
    unfoldThreadsWith(text, issueId, rows)
    find.findText(text)
    useRequestedFind.setState({ issueId: null })
  })
  useEffect(() => {
    if (isRequested) findRequested()
  }, [isRequested])
  return createPortal(
    <div className="absolute top-3 right-2 z-10">
      <FindBar find={find} />
    </div>,
    place,
  )
}
