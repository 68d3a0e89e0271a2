import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { PanelRight } from 'lucide-react'
import { ActionShortcutKeycaps } from '../keycaps/action-shortcut-keycaps.tsx'

/** The button in a page's header that shows and hides the page's right sidebar. */
export function RightSidebarToggle({ open, toggle }: { open: boolean; toggle: () => void }) {
  const { t } = useT('layout')
  return (
    <IconButton
      label={t(($) => $.object_page.toggle_panel)}
      shortcut={<ActionShortcutKeycaps action="toggleRightSidebar" />}
      tooltipSide="bottom"
      variant={open ? 'secondary' : 'ghost'}
      aria-pressed={open}
      onClick={toggle}
    >
      <PanelRight />
    </IconButton>
  )
}
