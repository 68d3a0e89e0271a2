/*
 * Turns a scope into a badge with an icon and a translated text. Scopes that concern a single
 * workspace go through `WorkspaceScopeBadge`, which reads the current workspace for its name and
 * picture. The others need only a translation, so their badges don't depend on a workspace.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Building2, CircleUser, Globe, Laptop } from 'lucide-react'
import type { ReactNode } from 'react'
import { WorkspaceAvatar } from '../../workspace/workspace-avatar.tsx'

/** To what a setting applies: an account, a device or a workspace. */
export type SettingsScope = 'account' | 'all-workspaces' | 'device' | WorkspaceScope
type WorkspaceScope = 'workspace' | 'workspace-only' | 'device-workspace'

export function SettingsScopeBadge({ scope }: { scope: SettingsScope }) {
  const { t } = useT('settings')
  switch (scope) {
    case 'workspace':
    case 'workspace-only':
    case 'device-workspace':
      return <WorkspaceScopeBadge scope={scope} />
    case 'account':
      return <ScopeBadge icon={<CircleUser />} text={t(($) => $.layout.scope.account)} />
    case 'all-workspaces':
      return <ScopeBadge icon={<Globe />} text={t(($) => $.layout.scope.all_workspaces)} />
    // Takes "device", the one scope left. A scope that is added to the type needs its own case, or
    // it gets the device badge without a type error.
    default:
      return <ScopeBadge icon={<Laptop />} text={t(($) => $.layout.scope.device)} />
  }
}

export function WorkspaceScopeBadge({ scope }: { scope: WorkspaceScope }) {
  const { t } = useT('settings')
  const workspace = useCurrentWorkspace()
  // Without a current workspace, a general term takes the place of the name, so the text has no
  // gap.
  const name = workspace?.name ?? t(($) => $.page.workspace_fallback)
  // Returns before the workspace's picture is considered, so this scope has the laptop icon even
  // if the workspace has an avatar.
  if (scope === 'device-workspace')
    return <ScopeBadge icon={<Laptop />} text={t(($) => $.layout.scope.device_workspace, { name })} />

  const text =
    scope === 'workspace'
      ? t(($) => $.layout.scope.workspace, { name })
      : t(($) => $.layout.scope.workspace_only, { name })
  const icon = workspace?.avatar_url ? (
    // Hidden from screen readers, because the text next to the icon already names the scope.
    <span aria-hidden className="flex-none">
      <WorkspaceAvatar name={name} avatarUrl={workspace.avatar_url} radius="xs" className="size-3.5" />
    </span>
  ) : (
    <Building2 />
  )
  return <ScopeBadge icon={icon} text={text} />
}

/**
 * A long workspace name is cut off in a narrow header. The `title` attribute then still gives the
 * full text.
 */
const ScopeBadge = ({ icon, text }: { icon: ReactNode; text: string }) => (
  <Badge variant="secondary" title={text} className="max-w-full min-w-0 flex-initial [&>svg]:size-3 [&>svg]:flex-none">
    {icon}
    <span className="truncate">{text}</span>
  </Badge>
)
