import type { DirectoryApp } from '@quorvel/core/connected-apps/app-directory.ts'
import type { ReactNode } from 'react'
import { InfiniteScrollSentinel } from '../../issues/surface/paging/infinite-scroll-sentinel.tsx'
import { ObjectSectionEmpty } from '../../layout/object-page/object-section.tsx'
import { AppCardSkeleton } from './app-card.tsx'

interface AppGridProps {
  apps: readonly DirectoryApp[]
  /** The maximum number of rendered cards. */
  limit: number
  /** Called when the last rendered card is about to scroll into view. */
  onShowMore: () => void
  emptyText: string
  render: (app: DirectoryApp) => ReactNode
}

const gridClass = 'grid grid-cols-[repeat(auto-fill,minmax(min(18rem,100%),1fr))] gap-2.5'

export function AppGrid({ apps, limit, onShowMore, emptyText, render }: AppGridProps) {
  if (apps.length === 0) return <ObjectSectionEmpty description={emptyText} />
  return (
    <>
      <ul className={gridClass}>{apps.slice(0, limit).map(render)}</ul>
      {/* The key mounts a new element each time, because it only calls `onVisible` once when it becomes visible.
          After more cards were added, it can still be visible. */}
      {apps.length > limit && (
        <InfiniteScrollSentinel key={limit} rootMargin="400px" loading={false} onVisible={onShowMore} />
      )}
    </>
  )
}

export const AppGridSkeleton = ({ count }: { count: number }) => (
  <ul className={gridClass}>
    {Array.from({ length: count }, (_, index) => (
      <AppCardSkeleton key={index} />
    ))}
  </ul>
)
