import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'
import { useSidebar } from '@quorvel/ui/components/sidebar.tsx'
import { SpacePanel } from '@quorvel/views/frame/space-panel/space-panel.tsx'
import type { ReactNode } from 'react'
import { FadePresence } from './fade-presence.tsx'

interface MainCanvasProps {
  railMounted: boolean
  showWorkspaceLoading: boolean
  children: ReactNode
}

/** The area for the page, with the side panel of the current section. */
export function MainCanvas({ railMounted, showWorkspaceLoading, children }: MainCanvasProps) {
  const { t } = useT('layout')
  const { isCompact } = useSidebar()
  return (
    <div
      data-slot="main-canvas"
      data-qv="page"
      className={cn(
        'relative mr-2 mb-2 ml-2 flex min-h-0 flex-1 overflow-hidden rounded-page bg-page-canvas shadow-page ring-1 ring-surface-border',
        railMounted && 'md:mb-0', // the bottom bar is below
        railMounted && !isCompact && 'ml-0', // the rail is on the left
      )}
    >
      {railMounted && <SpacePanel />}
      <div className="relative flex min-w-0 flex-1 flex-col overflow-hidden">{children}</div>
      <FadePresence
        value={showWorkspaceLoading ? t(($) => $.workspace_loader.loading_workspace) : null}
        className="absolute inset-0 z-20 bg-page-canvas"
      >
        {(label) => <WorkspaceLoadingCurtain label={label} />}
      </FadePresence>
    </div>
  )
}

const WorkspaceLoadingCurtain = ({ label }: { label: string }) => (
  <div
    role="status"
    aria-label={label}
    className="flex h-full flex-col items-center justify-center gap-4 text-body text-muted-foreground"
  >
    <QuorvelIcon mode="think" size={40} />
    {label}
  </div>
)
