/*
 * Builds the workspace switcher of the rail: a tile, the dropdown it opens and a separate context
 * menu at the pointer. RailWorkspaces gathers the unread summary, the invitations and the
 * workspaces open in other windows, then derives the tile's dot and passes the same data down to
 * WorkspaceRows. WorkspaceRows turns it into flags and callbacks for each row, so the rows
 * themselves hold no switching logic. The entries for invitations and for creating a workspace
 * follow the list when they apply.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { inboxUnreadSummaryOptions, unreadWorkspaceIds } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { myInvitationListOptions } from '@quorvel/core/workspace/my-invitations.ts'
import { useSetWorkspacePinned } from '@quorvel/core/workspace/workspace-mutations.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { Mail, Plus } from 'lucide-react'
import { useState } from 'react'
import { useRowMenu } from '../../popups/point-menu.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useWorkspaceList } from '../../workspace/use-workspace-list.ts'
import { UnreadDot } from './unread-dot.tsx'
import { WorkspaceAvatar } from '../../workspace/workspace-avatar.tsx'
import { WorkspaceRow } from './workspace-row.tsx'
import { WorkspaceTileMenu } from './workspace-tile-menu.tsx'

/**
 * The current workspace's tile. A click lists the other workspaces, and a right click opens the menu of the current
 * one.
 */
export function RailWorkspaces() {
  const { t } = useT('layout')
  const currentId = useWorkspaceId()
  const current = useCurrentWorkspace()
  const { workspaces } = useWorkspaceList()
  const { workspacesInOtherWindows } = useNavigationActions()
  // Nothing is fetched while the workspace id is empty. Until data arrives, the summary is an
  // empty list, so the rest of the component needs no loading case.
  const { data: summary = [] } = useQuery({ ...inboxUnreadSummaryOptions(), enabled: currentId !== '' })
  const { data: invitations = [] } = useQuery(myInvitationListOptions())
  // Holds slugs and not ids, because WorkspaceRows compares them with each workspace's slug.
  const [elsewhere, setElsewhere] = useState<string[]>([])
  const tileMenu = useRowMenu()

  // The hooks have to stay above this return. React needs the same hooks in the same order whether
  // or not there is a current workspace.
  if (!current) return null
  const unread = unreadWorkspaceIds(summary)
  // Leave out the current workspace, because the inbox in the rail already has a badge for it.
  unread.delete(currentId)
  // Checks the unread ids against the list, so an id without a listed workspace doesn't light the
  // dot. For example, unread ids {a, b} with a as the current workspace leave {b}, and the dot
  // shows if b is listed. A single pending invitation is enough on its own.
  const waits = invitations.length > 0 || workspaces.some(({ id }) => unread.has(id))

  // The context menu is a sibling of the dropdown, with its own open state, and is only mounted
  // once a right click has set a point.
  return (
    <>
      <DropdownMenu
        onOpenChange={(open) => {
          // Takes a snapshot each time the menu opens, so a window opened or closed meanwhile only
          // counts at the next opening. Where the platform doesn't provide this function, the list
          // stays empty and no row is marked.
          if (open && workspacesInOtherWindows) setElsewhere(workspacesInOtherWindows())
        }}
      >
        <TooltipHint label={current.name} side="right">
          <DropdownMenuTrigger
            aria-label={t(($) => $.rail.switch_workspace)}
            onContextMenu={tileMenu.openAtPointer}
            className="relative flex-none rounded-lg"
          >
            <WorkspaceAvatar
              name={current.name}
              avatarUrl={current.avatar_url}
              radius="lg"
              className="size-[34px] text-body bg-quorvel-ink text-quorvel-paper shadow-surface dark:bg-quorvel-paper dark:text-quorvel-ink"
            />
            {waits && <UnreadDot className="absolute -top-0.5 -right-0.5 ring-2 ring-app-shell" />}
          </DropdownMenuTrigger>
        </TooltipHint>
        <DropdownMenuContent side="right" align="start" sideOffset={10} className="w-72">
          <DropdownMenuGroup className="max-h-80 overflow-y-auto">
            <DropdownMenuLabel>{t(($) => $.sidebar.workspaces_label)}</DropdownMenuLabel>
            <WorkspaceRows currentId={currentId} unread={unread} elsewhere={elsewhere} />
          </DropdownMenuGroup>
          {invitations.length > 0 && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem render={<AppLink href={paths.invitations()} />}>
                <Mail />
                <span className="flex-1">{t(($) => $.sidebar.pending_invitations_label)}</span>
                <span className="text-caption text-muted-foreground tabular-nums">{invitations.length}</span>
                <UnreadDot />
              </DropdownMenuItem>
            </>
          )}
          <CreateWorkspaceItem />
        </DropdownMenuContent>
      </DropdownMenu>
      {tileMenu.menu.point && <WorkspaceTileMenu workspace={current} state={tileMenu} />}
    </>
  )
}

interface WorkspaceRowsProps {
  currentId: string
  unread: ReadonlySet<string>
  /** The slugs of the workspaces that are open in other windows. */
  elsewhere: string[]
}

/**
 * Lists the current workspace too, marked as such. Pinning works for each row, but opening a
 * window depends on the platform and the row.
 */
function WorkspaceRows({ currentId, unread, elsewhere }: WorkspaceRowsProps) {
  const { workspaces } = useWorkspaceList()
  const { openWorkspaceInNewWindow } = useNavigationActions()
  const { mutate: setPinned } = useSetWorkspacePinned()
  return workspaces.map((workspace) => {
    const { id, slug, pinned_at } = workspace
    const current = id === currentId
    // The current workspace is never marked as open elsewhere, even if another window shows it as
    // well.
    const inOtherWindow = !current && elsewhere.includes(slug)
    // Needs platform support and a workspace that is neither current nor already open in another
    // window. With slug "b" in `elsewhere`, row b gets the marker and no button for a new window.
    const canOpenWindow = openWorkspaceInNewWindow && !current && !inOtherWindow
    // The callback is spread in only when it applies. WorkspaceRow takes its absence as the sign
    // to hide the button and to leave Shift-clicks to the link.
    return (
      <WorkspaceRow
        key={id}
        workspace={workspace}
        current={current}
        unread={unread.has(id)}
        inOtherWindow={inOtherWindow}
        onTogglePin={() => setPinned({ workspaceId: id, pinned: !pinned_at })}
        {...(canOpenWindow && { onOpenWindow: () => openWorkspaceInNewWindow(slug) })}
      />
    )
  })
}

/**
 * The separator belongs to the item, so both disappear together when creation is disabled and the
 * menu doesn't end in a stray line.
 */
function CreateWorkspaceItem() {
  const { t } = useT('layout')
  const isDisabled = useConfigStore((state) => state.workspaceCreationDisabled)
  return (
    !isDisabled && (
      <>
        <DropdownMenuSeparator />
        <DropdownMenuItem render={<AppLink href={paths.newWorkspace()} />}>
          <Plus />
          {t(($) => $.sidebar.create_workspace)}
        </DropdownMenuItem>
      </>
    )
  )
}
