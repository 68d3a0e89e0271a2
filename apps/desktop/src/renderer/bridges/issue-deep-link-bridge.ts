import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'
import { routeIssueDeepLinkPath } from '../tabs/navigation/navigation-adapter.ts'
import { parseIssueDeepLink } from './issue-deep-link.ts'

/**
 * Opens links to issues and chats from other programs. The main process queues them until this component is
 * mounted. `appUrl` is that of the current server, which can differ from the configured one.
 */
export function IssueDeepLinkBridge({ appUrl }: { appUrl: string }): null {
  const { t } = useT('issues')
  const isSignedIn = useAuthStore((state) => state.status === 'authenticated')
  const { workspaces, ready } = useWorkspaceList({ enabled: isSignedIn })

  const open = useEffectEvent((link: string) => {
    const target = parseIssueDeepLink(link, appUrl)
    if (!target) return
    if (target.kind === 'other-instance') toast.error(t(($) => $.desktop.link_other_instance))
    else if (workspaces.some(({ slug }) => slug === target.workspaceSlug)) routeIssueDeepLinkPath(target.path)
    else toast.error(t(($) => $.desktop.link_workspace_unavailable))
  })
  const isReady = isSignedIn && ready
  useEffect(() => (isReady ? window.desktopAPI?.onIssueOpen((link) => open(link)) : undefined), [isReady])
  return null
}
