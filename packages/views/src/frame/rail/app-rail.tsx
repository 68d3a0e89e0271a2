/*
 * Lays out the rail as one scrolling column: an optional slot, the workspaces, the action buttons,
 * the spaces, and a group that is pushed to the bottom. The guest check decides which of these
 * parts appear. The settings link takes its target and its current state from the app shell, and
 * it still works as a plain link when there is no shell.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useInboxSnoozeWake } from '@quorvel/core/inbox/use-inbox-snooze-wake.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Settings } from 'lucide-react'
import type { ReactNode } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { AccountMenu } from '../account-menu/account-menu.tsx'
import { HelpLauncher } from '../account-menu/help-launcher.tsx'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { RailWorkspaces } from '../workspace-switcher/rail-workspaces.tsx'
import { NewIssueButton, SearchButton } from './action-buttons.tsx'
import { RailSpaces } from './rail-spaces.tsx'
import { RAIL_ICON_BUTTON_CLASS } from './rail-styles.ts'
import { usePeekHandlers } from './use-peek-handlers.ts'

export { RAIL_WIDTH } from './rail-styles.ts'

interface AppRailProps {
  /**
   * Rendered above the workspaces, inside the same scrolling column.
   */
  topSlot?: ReactNode
  className?: string
}

/** The bar at the left edge of the window, with workspaces, spaces, help, settings and the account menu. */
export function AppRail({ topSlot, className }: AppRailProps) {
  const { t } = useT('layout')
  const workspaceId = useWorkspaceId()
  // Guests get neither the button for new issues nor the links to the spaces. Search, help,
  // settings and the account menu stay.
  const isGuest = useIsGuest(workspaceId)
  // Runs for guests too, and for as long as a rail is mounted.
  useInboxSnoozeWake(workspaceId)
  return (
    <nav
      aria-label={t(($) => $.rail.label)}
      data-slot="app-rail"
      data-qv="app-rail"
      className={cn(
        'flex w-14 flex-none flex-col items-center overflow-x-hidden overflow-y-auto pt-[15px] pb-2.5 select-none [scrollbar-width:none]',
        className,
      )}
    >
      {topSlot}
      <RailWorkspaces />
      <div className="my-2 flex flex-col items-center gap-1">
        {!isGuest && <NewIssueButton />}
        <SearchButton />
      </div>
      {!isGuest && <RailSpaces />}
      <div className="mt-auto flex flex-col items-center gap-1 pt-2">
        <HelpLauncher />
        <SettingsLink />
        <AccountMenu />
      </div>
    </nav>
  )
}

function SettingsLink() {
  const { t } = useT('layout')
  const shell = useAppShell()
  // The fallback target. The shell can supply another address for the settings, and this path is
  // used when there is no shell or it returns nothing.
  const home = useWorkspacePaths().settings()
  const isCurrent = shell?.space === 'settings'
  // The settings have no panel to preview, because their navigation is inside the page.
  const peek = usePeekHandlers('settings', isCurrent)
  // Used three times: in the tooltip, as the title of a new tab, and as the accessible name, which
  // the link needs because it contains only an icon.
  const label = t(($) => $.nav.settings)
  return (
    <TooltipHint label={label} side="right">
      <AppLink
        href={shell?.spaceHref('settings', home) ?? home}
        newTabTitle={label}
        aria-label={label}
        aria-current={isCurrent ? 'page' : undefined}
        className={RAIL_ICON_BUTTON_CLASS}
        {...peek}
      >
        <Settings />
      </AppLink>
    </TooltipHint>
  )
}
