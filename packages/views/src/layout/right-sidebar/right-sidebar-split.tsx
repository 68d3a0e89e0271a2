import { cn } from '@quorvel/core/lib/cn.ts'
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@quorvel/ui/components/resizable.tsx'
import { useRef, useState, type ReactNode } from 'react'
import { usePanelRef, type Layout } from 'react-resizable-panels'
import { AnimatedRightSidebar } from './animated-right-sidebar.tsx'
import { getAnimatedRightSidebarInitialOpen, useRightSidebarWidth } from './right-sidebar-layout.ts'
import { useAnimatedRightSidebarState } from './use-animated-right-sidebar-state.ts'

const SIDEBAR = 'sidebar'

/**
 * Returns the state of a page's right sidebar. `open` and `toggle` are for the button in the header. Pass the whole
 * result to `RightSidebarSplitView`.
 */
export function useRightSidebarSplit(layoutId: string, defaultOpen = true, width = 320) {
  const { savedWidth, saveWidth } = useRightSidebarWidth(layoutId)
  const [initialOpen] = useState(() => getAnimatedRightSidebarInitialOpen(defaultOpen, savedWidth))
  const state = useAnimatedRightSidebarState(initialOpen)
  const panel = usePanelRef()
  const frame = useRef(0)
  const toggle = () => {
    const isOpening = panel.current?.isCollapsed() ?? !state.open
    state.beginToggle(isOpening)
    cancelAnimationFrame(frame.current)
    frame.current = requestAnimationFrame(() => {
      if (!isOpening) panel.current?.collapse()
      else if (panel.current) {
        panel.current.expand()
        // A panel that was never open has no previous width to restore.
        if (panel.current.getSize().inPixels < 260) panel.current.resize(width)
      }
    })
  }
  return { ...state, toggle, panel, openWidth: savedWidth || width, saveWidth }
}

interface RightSidebarSplitViewProps {
  split: ReturnType<typeof useRightSidebarSplit>
  /**
   * The sidebar's content. If undefined, the page has the full width, for example in a narrow window that shows the
   * sidebar as a sheet.
   */
  sidebar?: ReactNode
  children: ReactNode
}

/** A page with its right sidebar. */
export function RightSidebarSplitView({ split, sidebar, children }: RightSidebarSplitViewProps) {
  const { saveWidth, motionEnabled } = split
  const group = useRef<HTMLDivElement>(null)
  /** Saves pixels, because the same percentage is another width after the window or the left panel was resized. */
  const saveLayout = ({ [SIDEBAR]: percentage }: Layout) => {
    const groupWidth = group.current?.offsetWidth
    // A narrow page has no sidebar, and a hidden one has no width.
    if (percentage !== undefined && groupWidth) saveWidth(Math.round((percentage / 100) * groupWidth))
  }
  return (
    <ResizablePanelGroup
      elementRef={group}
      onLayoutChanged={saveLayout}
      className={cn(
        'min-h-0 flex-1',
        motionEnabled &&
          '[&>*]:transition-[flex-grow] [&>*]:duration-200 [&>*]:ease-out motion-reduce:[&>*]:transition-none',
      )}
    >
      <ResizablePanel id="content" minSize="50%" className="flex min-w-0 flex-col">
        {children}
      </ResizablePanel>
      {sidebar && <ResizableHandle />}
      {sidebar && <SidebarPanel split={split}>{sidebar}</SidebarPanel>}
    </ResizablePanelGroup>
  )
}

function SidebarPanel({ split, children }: Pick<RightSidebarSplitViewProps, 'split' | 'children'>) {
  const { panel, open, motionEnabled, visualOpen, openWidth, handleResize } = split
  const [defaultSize] = useState(open ? openWidth : 0)
  return (
    <ResizablePanel
      id={SIDEBAR}
      panelRef={panel}
      collapsible
      collapsedSize={0}
      defaultSize={defaultSize}
      minSize={260}
      maxSize={420}
      className="flex"
      groupResizeBehavior="preserve-pixel-size"
      onResize={handleResize}
      data-right-sidebar-motion={motionEnabled ? 'enabled' : undefined}
    >
      <AnimatedRightSidebar open={visualOpen} motionEnabled={motionEnabled}>
        {children}
      </AnimatedRightSidebar>
    </ResizablePanel>
  )
}
