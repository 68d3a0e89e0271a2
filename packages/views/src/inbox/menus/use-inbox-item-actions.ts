import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths, useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { Archive, ArchiveRestore, BellOff, Check, CircleDot, ExternalLink, Trash2 } from 'lucide-react'
import type { MenuAction } from '../../context-menu/context-menu-scopes.ts'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'

/** The list that contains the row. */
export type InboxMenuView = 'inbox' | 'archived'

/** The handlers for the actions on a list's rows. All take the notification's id. */
export interface InboxItemActionHandlers {
  onMarkRead: (id: string) => void
  onMarkUnread: (id: string) => void
  /** Archives the notification or, in the archive, restores it. */
  onAction: (id: string) => void
  /** Deletes the notification after a confirmation. */
  onDelete: (id: string) => void
  onUnsubscribeArchive?: (id: string) => void
  canUnsubscribe?: (item: InboxItem) => boolean
}

/** Returns the path of the issue's own page, for opening it in a new tab. Null for a notification without an issue. */
export function useInboxIssuePath(): (item: InboxItem) => string | null {
  const slug = useWorkspaceSlug()
  const paths = useWorkspacePaths()
  return ({ issue_id, issue_identifier }) => (slug && issue_id ? paths.issueDetail(issue_identifier || issue_id) : null)
}

/** Returns the menu items for a row, in groups. Used by the context menu and by the menu for touch screens. */
export function useInboxItemActions(
  item: InboxItem | null,
  view: InboxMenuView,
  actions: InboxItemActionHandlers | undefined,
): MenuAction[][] {
  const { t } = useT('inbox')
  const navigate = useIntentNavigate()
  const issuePathOf = useInboxIssuePath()
  if (!item || !actions) return []
  const { id, read } = item
  const issuePath = issuePathOf(item)
  const isArchive = view === 'archived'
  const groups: (MenuAction | false)[][] = [
    [
      issuePath !== null && {
        key: 'open-in-new-tab',
        label: t(($) => $.context_menu.open_in_new_tab),
        icon: ExternalLink,
        onSelect: () => navigate(issuePath, 'foreground-tab', item.issue_title),
      },
    ],
    [
      !isArchive &&
        (read
          ? {
              key: 'mark-unread',
              label: t(($) => $.context_menu.mark_unread),
              icon: CircleDot,
              onSelect: () => actions.onMarkUnread(id),
            }
          : {
              key: 'mark-read',
              label: t(($) => $.context_menu.mark_read),
              icon: Check,
              onSelect: () => actions.onMarkRead(id),
            }),
    ],
    [
      {
        key: 'archive-toggle',
        label: isArchive ? t(($) => $.context_menu.unarchive) : t(($) => $.context_menu.archive),
        icon: isArchive ? ArchiveRestore : Archive,
        onSelect: () => actions.onAction(id),
      },
      !isArchive &&
        actions.onUnsubscribeArchive !== undefined &&
        actions.canUnsubscribe?.(item) === true && {
          key: 'unsubscribe-archive',
          label: t(($) => $.context_menu.unsubscribe_archive),
          icon: BellOff,
          onSelect: () => actions.onUnsubscribeArchive?.(id),
        },
    ],
    [
      {
        key: 'delete',
        label: t(($) => $.context_menu.delete),
        icon: Trash2,
        danger: true,
        onSelect: () => actions.onDelete(id),
      },
    ],
  ]
  return groups.map((group) => group.filter((action) => action !== false)).filter((group) => group.length > 0)
}
