/*
 * Renders a column in one of three forms: docked at its full width, collapsed to zero width, or
 * collapsed with its content floating over the page as a preview. The app shell decides which
 * space is previewed, and `usePresence` tells how far the preview's animation has got. The same
 * elements serve all three forms and only their classes and attributes change, so the children
 * aren't mounted again.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useSidebarSafe } from '@quorvel/ui/components/sidebar.tsx'
import { useRef, type ReactNode } from 'react'
import { useAppShell } from '../app-shell/app-shell.tsx'
import { usePresence } from '../../popups/use-presence.ts'
import { NAV_COLUMN_MOTION_CLASS, PEEK_CLASS } from './column-motion.ts'
import { PanelResizeHandle, type ColumnWidth } from './panel-resize-handle.tsx'

interface ListColumnProps {
  collapsed?: boolean
  width?: ColumnWidth
  className?: string
  /** Classes of the content while the column is docked. */
  innerClassName?: string
  children: ReactNode
}

/**
 * The left column of pages with a list beside a detail view. It stays mounted and keeps its scroll position while
 * collapsed.
 */
export function ListColumn({ collapsed = false, width = 'nav', className, innerClassName, children }: ListColumnProps) {
  const shell = useAppShell()
  const sidebar = useSidebarSafe()
  const column = useRef<HTMLDivElement>(null)
  // The shell previews one space at a time, and only the column of that space may react. Without
  // the check for null, a shell with neither a space nor a preview would count as a match.
  const isPreviewing = collapsed && shell !== null && shell.space !== null && shell.peekSpace === shell.space
  const { ref, presence } = usePresence<HTMLDivElement>(isPreviewing)
  // Outlasts `isPreviewing` until the presence is null, so that the content keeps its floating
  // style during the leave animation.
  const isFloating = collapsed && presence !== null
  // The shell's toggle takes precedence; the sidebar's is used where there is no shell.
  const onToggle = shell?.toggleNav ?? sidebar?.toggleSidebar
  const widthClass = width === 'nav' ? 'w-(--sidebar-width)' : 'w-(--list-column-width)'

  // During a preview the column itself keeps its zero width and the content is positioned
  // absolutely, so the page beside it doesn't move. The column is inert again as soon as the
  // preview starts to leave. The resize handle sits in a wrapper without width, so it takes no
  // space between the column and the page.
  return (
    <>
      <div
        ref={column}
        data-slot="list-column"
        data-state={collapsed ? 'collapsed' : 'expanded'}
        inert={collapsed && !isPreviewing}
        className={cn(
          NAV_COLUMN_MOTION_CLASS,
          'select-none',
          collapsed ? 'w-0' : widthClass,
          !isFloating && 'overflow-clip',
          className,
        )}
      >
        <div
          ref={ref}
          data-slot={isPreviewing ? 'list-column-peek' : undefined}
          data-presence={isFloating ? presence : undefined}
          onPointerEnter={isPreviewing ? shell.holdPeek : undefined}
          onPointerLeave={isPreviewing ? shell.releasePeek : undefined}
          className={cn(
            widthClass,
            isFloating ? PEEK_CLASS : ['flex flex-none flex-col border-r border-sidebar-border', innerClassName],
          )}
        >
          {children}
        </div>
      </div>
      {!collapsed && sidebar && !sidebar.isCompact && onToggle && (
        <div className="relative w-0">
          <PanelResizeHandle panelRef={column} width={width} onToggle={onToggle} />
        </div>
      )}
    </>
  )
}
