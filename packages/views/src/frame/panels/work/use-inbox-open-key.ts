import { inboxTabFromParam } from '@quorvel/core/inbox/inbox-tab.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useNavigation } from '../../../navigation/navigation-context.tsx'

/** Returns the key of the notification that is open in the first tab of the Inbox page. */
export function useInboxOpenKey(): string | null {
  const inboxPage = useWorkspacePaths().inbox()
  const { pathname, searchParams } = useNavigation()
  const isInboxTab = pathname === inboxPage && inboxTabFromParam(searchParams.get('view')) === 'inbox'
  return isInboxTab ? searchParams.get('issue') : null
}
