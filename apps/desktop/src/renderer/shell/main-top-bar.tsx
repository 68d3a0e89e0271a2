import { cn } from '@quorvel/core/lib/cn.ts'
import { useSidebar } from '@quorvel/ui/components/sidebar.tsx'
import { RAIL_WIDTH } from '@quorvel/views/frame/rail/app-rail.tsx'
import { TabBar } from '../tabs/bar/tab-bar.tsx'
import { dragsWindow } from './window-drag.ts'
import { WINDOW_TOOLBAR_WIDTH } from './window-toolbar.tsx'

/** The tab bar. It leaves room for the window toolbar, which covers the top left corner. */
export function MainTopBar({ railMounted }: { railMounted: boolean }) {
  const { isCompact } = useSidebar()
  // Beside the rail, the bar already starts further right.
  const clearance = `calc(${WINDOW_TOOLBAR_WIDTH} - ${railMounted && !isCompact ? RAIL_WIDTH : '0px'})`
  return (
    <div
      data-slot="main-top-bar"
      data-qv="tab-bar"
      className="relative flex h-10 flex-none items-center select-none"
      style={{ paddingLeft: clearance }}
    >
      <div aria-hidden className={cn('absolute inset-y-0 right-0', dragsWindow)} style={{ left: clearance }} />
      <div data-slot="main-top-bar-content" className="relative flex max-w-full min-w-0 items-center">
        <TabBar />
      </div>
    </div>
  )
}
