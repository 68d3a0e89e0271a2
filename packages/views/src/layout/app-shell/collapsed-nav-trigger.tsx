import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useSidebarSafe } from '@quorvel/ui/components/sidebar.tsx'
import { PanelLeft } from 'lucide-react'

/**
 * Opens the navigation of a narrow window. Pages put it at the start of their header; in a wide window it renders
 * nothing.
 */
export function CollapsedNavTrigger() {
  const { t } = useT('ui')
  const sidebar = useSidebarSafe()
  if (!sidebar?.isCompact) return null
  return (
    <IconButton label={t(($) => $.toggle_sidebar)} tooltipSide="bottom" onClick={() => sidebar.setOpenMobile(true)}>
      <PanelLeft />
    </IconButton>
  )
}
