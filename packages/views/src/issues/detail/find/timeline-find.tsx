import { useCollapsedThreads, useExpandedResolvedThreads } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { createPortal } from 'react-dom'
import type { TimelineRows } from '../../timeline/position/find-row.ts'
import type { useTimelinePosition } from '../../timeline/position/use-timeline-position.ts'
import { FindBar } from './find-bar.tsx'
import { createFindUnits } from './find-units.ts'
import type { SearchableTimeline } from './page-search.ts'
import { useRequestedFind } from './requested-find.ts'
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
  const isRequested = useRequestedFind((request) => request.issueId === issueId)
  const findRequested = useEffectEvent(() => {
    find.findText(useRequestedFind.getState().text)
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
