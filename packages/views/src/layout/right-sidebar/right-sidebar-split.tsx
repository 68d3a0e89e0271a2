import { cn } from '@quorvel/core/lib/cn.ts'
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@quorvel/ui/components/resizable.tsx'
import { useRef, useState, type ReactNode } from 'react'
import { usePanelRef } from 'react-resizable-panels'
import { AnimatedRightSidebar } from './animated-right-sidebar.tsx'
import {
  getAnimatedRightSidebarInitialOpen,
  RIGHT_SIDEBAR_PANEL,
  RIGHT_SIDEBAR_PANELS,
  useRightSidebarLayout,
} from './right-sidebar-layout.ts'
import { useAnimatedRightSidebarState } from './use-animated-right-sidebar-state.ts'

/**
 * Returns the state of a page's right sidebar. `open` and `toggle` are for the button in the header. Pass the whole
 * result to `RightSidebarSplitView`.
 */
export function useRightSidebarSplit(layoutId: string, defaultOpen = true, width = 320) {
  const layout = useRightSidebarLayout(layoutId)
  const [initialOpen] = useState(() => getAnimatedRightSidebarInitialOpen(defaultOpen, layout.defaultLayout))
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
  return { ...state, toggle, panel, layout, width }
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
  const { layout, motionEnabled } = split
  return (
    <ResizablePanelGroup
      defaultLayout={sidebar ? layout.defaultLayout : undefined}
      // The first layout isn't saved: it is a percentage, and the page can still change its width while the window
      // opens.
      onLayoutChanged={(sizes, change) => {
        if (change.isUserInteraction || motionEnabled) layout.onLayoutChanged(sizes, change)
      }}
      className={cn(
        'min-h-0 flex-1',
        motionEnabled &&
          '[&>*]:transition-[flex-grow] [&>*]:duration-200 [&>*]:ease-out motion-reduce:[&>*]:transition-none',
      )}
    >
      <ResizablePanel id={RIGHT_SIDEBAR_PANELS[0]} minSize="50%" className="flex min-w-0 flex-col">
        {children}
      </ResizablePanel>
      {sidebar && <ResizableHandle />}
      {sidebar && <SidebarPanel split={split}>{sidebar}</SidebarPanel>}
    </ResizablePanelGroup>
  )
}

function SidebarPanel({ split, children }: Pick<RightSidebarSplitViewProps, 'split' | 'children'>) {
  const { panel, open, motionEnabled, visualOpen, width, handleResize } = split
  const [defaultSize] = useState(open ? width : 0)
  return (
    <ResizablePanel
      id={RIGHT_SIDEBAR_PANEL}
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
