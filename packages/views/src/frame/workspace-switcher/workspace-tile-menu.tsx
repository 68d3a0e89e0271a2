/*
 * Shows a menu of actions for one workspace at the point held by the caller's row menu state. The
 * caller owns that state and this component only passes it to the dropdown, so there is no trigger
 * here. The header and the actions are built from the workspace in the props, while the member
 * queries add the member count and decide whether inviting is offered. Navigation, sharing and
 * pinning go through shared hooks.
 */
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useSetWorkspacePinned } from '@quorvel/core/workspace/workspace-mutations.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useQuery } from '@tanstack/react-query'
import { Link, Pin, PinOff, Settings, UserPlus } from 'lucide-react'
import { toastCopied } from '../../platform/toast-copied.ts'
import type { useRowMenu } from '../../popups/point-menu.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { WorkspaceAvatar } from '../../workspace/workspace-avatar.tsx'

interface WorkspaceTileMenuProps {
  /**
   * The result of the caller's `useRowMenu`. It supplies the open flag, the change handler and the
   * anchor, and must be the same instance that handled the right click.
   */
  workspace: Workspace
  state: ReturnType<typeof useRowMenu>
}

/** The context menu of the current workspace's tile. */
export function WorkspaceTileMenu({ workspace, state }: WorkspaceTileMenuProps) {
  const { t } = useT('layout')
  const { push, getShareableUrl } = useNavigationActions()
  const { mutate: setPinned } = useSetWorkspacePinned()
  // Empty until the members have loaded. The header then shows the slug alone, so it never claims
  // a count of zero.
  const { data: members = [] } = useQuery(memberListOptions(workspace.id))
  const { role } = useCurrentMember(workspace.id)
  const { id, slug, name, avatar_url, pinned_at } = workspace
  // Paths are built from this workspace's slug and not from the current route, so links and
  // settings match the row the menu describes.
  const its = paths.workspace(slug)

  // Hands the pending copy to `toastCopied` together with the message. The link leads to the
  // workspace's issues page, in the form that the platform considers shareable.
  const copy = () =>
    toastCopied(
      copyText(getShareableUrl(its.issues())),
      t(($) => $.rail.link_copied),
    )
  // Pinning sends the opposite of the present state: a null `pinned_at` gives `pinned: true`. The
  // invite entry depends on the role and opens the settings page with query parameters for the
  // members tab and the invitation.
  return (
    <DropdownMenu open={state.menu.open} onOpenChange={state.onOpenChange}>
      <DropdownMenuContent anchor={state.anchor}>
        <div className="flex items-center gap-2 px-2 py-1.5">
          <WorkspaceAvatar name={name} avatarUrl={avatar_url} className="-mx-0.5" />
          <div className="min-w-0">
            <div className="truncate text-label">{name}</div>
            <div className="truncate text-caption text-muted-foreground">
              {members.length > 0 ? t(($) => $.rail.workspace_meta, { slug, count: members.length }) : slug}
            </div>
          </div>
        </div>
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={() => setPinned({ workspaceId: id, pinned: !pinned_at })}>
          {pinned_at ? <PinOff /> : <Pin />}
          {pinned_at ? t(($) => $.rail.unpin_workspace) : t(($) => $.rail.pin_workspace)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={() => void copy()}>
          <Link />
          {t(($) => $.rail.copy_workspace_link)}
        </DropdownMenuItem>
        <DropdownMenuItem onClick={() => push(its.settings())}>
          <Settings />
          {t(($) => $.rail.workspace_settings)}
        </DropdownMenuItem>
        {isAdminRole(role) && (
          <DropdownMenuItem onClick={() => push(`${its.settings()}?tab=members&invite=1`)}>
            <UserPlus />
            {t(($) => $.panels.team.invite_member)}
          </DropdownMenuItem>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
