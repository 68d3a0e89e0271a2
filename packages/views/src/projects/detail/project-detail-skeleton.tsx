/*
 * Draws placeholder bars where the header, the text column and the side panel of a project will
 * appear. The stored layout of the right sidebar decides whether the panel is drawn and how wide
 * it is, so that the content moves little when the real page takes over.
 */
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import {
  getAnimatedRightSidebarInitialOpen,
  RIGHT_SIDEBAR_PANEL,
  useRightSidebarLayout,
} from '../../layout/right-sidebar/right-sidebar-layout.ts'

/**
 * The project page passes the same id to its frame. Both must use one id, or the placeholder would
 * read a different layout from the one the page uses.
 */
export const PROJECT_DETAIL_LAYOUT_ID = 'quorvel_project_layout'

const PROJECT_SIDEBAR_PROPERTY_ROWS = 7
const PROJECT_SIDEBAR_ACTIVITY_ROWS = 4
/**
 * Gives one number per row to map over, so `bars(4)` is `[0, 1, 2, 3]`. The numbers also serve as
 * React keys, which is fine for rows that are not reordered.
 */
const bars = (count: number) => Array.from({ length: count }, (_, index) => index)

/**
 * `sidebar={false}` leaves the panel out, whatever the stored layout says.
 */
interface ProjectDetailSkeletonProps {
  sidebar?: boolean
  layoutId?: string
}

/** Placeholder for a project's page, with the same layout. */
export function ProjectDetailSkeleton({
  sidebar = true,
  layoutId = PROJECT_DETAIL_LAYOUT_ID,
}: ProjectDetailSkeletonProps) {
  const { defaultLayout } = useRightSidebarLayout(layoutId)
  const isNarrow = useIsMobile()
  // The panel needs all three: the caller wants it, the screen is not a mobile one, and the stored
  // layout has it open.
  const showsPanel = sidebar && !isNarrow && getAnimatedRightSidebarInitialOpen(true, defaultLayout)
  return (
    <div aria-busy data-qv="object-page" data-type="project" className="flex h-full min-h-0 flex-col">
      <div className="flex h-12 flex-none items-center gap-3 border-b border-border px-4">
        <Skeleton className="size-4" />
        <Skeleton className="h-3.5 w-28" />
        {['w-14', 'w-14', 'w-12'].map((width, index) => (
          <Skeleton key={index} className={`ml-2 h-3 ${width}`} />
        ))}
        <Skeleton className="ml-auto size-7" />
      </div>
      <div className="@container flex min-h-0 flex-1">
        <div className="min-w-0 flex-1 overflow-hidden">
          <ObjectPageColumn className="gap-8">
            <div className="flex items-center gap-4">
              <Skeleton className="size-12 rounded-lg" />
              <Skeleton className="h-6 w-56" />
            </div>
            <div className="flex flex-col gap-3">
              <Skeleton className="h-3.5 w-24" />
              <Skeleton className="h-3 w-full" />
              <Skeleton className="h-3 w-5/6" />
              <Skeleton className="h-3 w-2/3" />
            </div>
            <div className="flex flex-col gap-3">
              <Skeleton className="h-3.5 w-24" />
              <Skeleton className="h-14 w-full" />
            </div>
          </ObjectPageColumn>
        </div>
        {showsPanel && <PanelSkeleton share={defaultLayout?.[RIGHT_SIDEBAR_PANEL]} />}
      </div>
    </div>
  )
}

/**
 * The share is a percentage of the row, kept between 260 and 420 pixels: 25 gives 300px in a row
 * of 1200px, and 30 in a row of 1600px gives 420px instead of 480px. Without a share, or with 0,
 * the width is 20rem. The panel also hides when the row, not the window, is narrower than 45rem,
 * because the class is a container query.
 */
const PanelSkeleton = ({ share }: { share: number | undefined }) => (
  <div
    className="flex flex-none flex-col gap-4 border-l border-border px-5 py-3 @max-[45rem]:hidden"
    style={{ width: share ? `clamp(260px, ${share}%, 420px)` : '20rem' }}
  >
    <div>
      <Skeleton className="my-2 h-3 w-20" />
      {bars(PROJECT_SIDEBAR_PROPERTY_ROWS).map((row) => (
        <div key={row} className="flex h-8 items-center gap-3">
          <Skeleton className="h-3 w-20" />
          <Skeleton className="h-3 w-24" />
        </div>
      ))}
    </div>
    <div>
      <Skeleton className="my-2 h-3 w-20" />
      <Skeleton className="my-2 h-7 w-16" />
      <Skeleton className="h-2 w-full" />
    </div>
    <div>
      <Skeleton className="my-2 h-3 w-20" />
      {bars(PROJECT_SIDEBAR_ACTIVITY_ROWS).map((row) => (
        <div key={row} className="flex h-8 items-center">
          <Skeleton className="h-3 w-full" />
        </div>
      ))}
    </div>
  </div>
)
