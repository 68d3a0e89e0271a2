import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'

const times = (count: number) => Array.from({ length: count }, (_, n) => n)

/**
 * Placeholder with the same layout as the view that is loading. It appears after a delay, so that a short load doesn't
 * show it.
 */
export const IssueSurfaceSkeleton = ({ mode }: { mode: IssueViewMode }) => (
  <div aria-busy className="min-h-0 flex-1 animate-in overflow-hidden p-2 delay-150 fade-in fill-mode-both">
    {mode === 'list' ? [4, 3].map((rows) => <Section key={rows} rows={rows} />) : <Columns />}
  </div>
)

const Section = ({ rows }: { rows: number }) => (
  <div>
    <div className="mb-0.5 flex h-10 items-center gap-2 rounded-issue-group-header bg-surface-sunken px-3">
      <Skeleton className="size-4 rounded-full" />
      <Skeleton className="h-2.5 w-20" />
    </div>
    {times(rows).map((row) => (
      <div key={row} className="flex h-9 items-center gap-3 px-3">
        <Skeleton className="size-4 flex-none rounded-full" />
        <Skeleton className="h-2.5 w-14 flex-none" />
        <Skeleton className="h-2.5 w-2/5" />
      </div>
    ))}
  </div>
)

const Columns = () => (
  <div className="flex gap-2">
    {[3, 2, 2, 1, 1].map((cards, column) => (
      <div key={column} className="w-70 flex-none rounded-board-column bg-surface-sunken p-1">
        <div className="flex h-9 items-center gap-2 px-2.5">
          <Skeleton className="size-4 rounded-full" />
          <Skeleton className="h-2.5 w-20" />
        </div>
        {times(cards).map((card) => (
          <div key={card} className="mb-1 rounded-sm border border-surface-border bg-surface p-3">
            <Skeleton className="h-2.5 w-14" />
            <Skeleton className="mt-3 h-2.5 w-4/5" />
          </div>
        ))}
      </div>
    ))}
  </div>
)
