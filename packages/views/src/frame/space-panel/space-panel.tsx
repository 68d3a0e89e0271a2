/*
 * Renders the navigation column at the left from the shell's state: a full column for the current
 * space, or a floating preview while navigation is collapsed. SpacePanel picks what to mount, and
 * both forms draw the same PanelContent. The sidebar's open flag drives the column's width and a
 * class on the root element, while the shell's navCollapsed decides whether previews can appear.
 */
import { useSidebar } from '@quorvel/ui/components/sidebar.tsx'
import { useEffect, useRef } from 'react'
import { useLastWhileOpen } from '../../popups/last-while-open.tsx'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { KeptRowsRelease } from '../panels/kept-rows-release.tsx'
import { hasListPeek, PanelContent } from '../panels/panel-content.tsx'
import type { Space } from '../../layout/space-for-path.ts'
import { usePresence } from '../../popups/use-presence.ts'
import { NAV_COLUMN_MOTION_CLASS } from '../../layout/list-column/column-motion.ts'
import { PanelResizeHandle } from '../../layout/list-column/panel-resize-handle.tsx'
import { SpacePanelPeek } from './space-panel-peek.tsx'

/** The column at the left of the page. Shows the panel of the current space, or previews while it is collapsed. */
export function SpacePanel() {
  const { open, isCompact } = useSidebar()
  const shell = useAppShell()
  // The class sits on the root element, so styles outside this component can depend on it. Without
  // the cleanup, the page would stay marked as collapsed after an unmount.
  useEffect(() => {
    document.documentElement.classList.toggle('is-sidebar-collapsed', !open)
    return () => document.documentElement.classList.remove('is-sidebar-collapsed')
  }, [open])

  if (!shell) return null
  const { space, hasPanel, navCollapsed, peekSpace, toggleNav } = shell
  if (isCompact) return <KeptRowsRelease />
  // The list column of a space without a panel shows its own preview.
  const peek = navCollapsed && (hasPanel || peekSpace !== space) ? peekSpace : null
  // The key remounts the column when the space changes, so no local state carries over. Peek stays
  // mounted with a null space, which lets it finish closing instead of vanishing at once.
  return (
    <>
      <KeptRowsRelease />
      {hasPanel && space && <PanelColumn key={space} space={space} open={open} onToggle={toggleNav} />}
      {navCollapsed && <Peek space={peek} />}
    </>
  )
}

/**
 * Collapsing shrinks the outer element to zero width but keeps the content mounted. The inner box
 * keeps the full sidebar width, so it is clipped and not reflowed, and `inert` keeps the hidden
 * controls out of the focus order.
 */
function PanelColumn({ space, open, onToggle }: { space: Space; open: boolean; onToggle: () => void }) {
  const column = useRef<HTMLElement>(null)
  return (
    <>
      <aside
        ref={column}
        data-slot="space-panel"
        data-qv="sidebar"
        data-state={open ? 'expanded' : 'collapsed'}
        inert={!open}
        className={`${NAV_COLUMN_MOTION_CLASS} overflow-clip data-[state=collapsed]:w-0 data-[state=expanded]:w-(--sidebar-width) max-md:hidden`}
      >
        <div className="flex w-(--sidebar-width) flex-none flex-col border-r border-sidebar-border bg-sidebar text-sidebar-foreground select-none">
          <PanelContent space={space} />
        </div>
      </aside>
      {open && (
        <div className="relative w-0 max-md:hidden">
          <PanelResizeHandle panelRef={column} onToggle={onToggle} />
        </div>
      )}
    </>
  )
}

/**
 * The space is already null while the preview closes, so the content comes from the last space
 * shown until the presence ends.
 */
function Peek({ space }: { space: Space | null }) {
  const shell = useAppShell()
  const { ref, presence } = usePresence<HTMLDivElement>(space !== null)
  const shown = useLastWhileOpen(space !== null, space)
  if (!presence || !shown) return null
  return (
    <SpacePanelPeek
      ref={ref}
      data-presence={presence}
      isListPeek={hasListPeek(shown)}
      onPointerEnter={shell?.holdPeek}
      onPointerLeave={shell?.releasePeek}
    >
      <PanelContent space={shown} />
    </SpacePanelPeek>
  )
}
