import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'
import { PanelCount, PanelLink, PanelList } from '../../layout/list-column/panel-link.tsx'
import { PanelSection } from '../../layout/list-column/panel-section.tsx'
import type { InboxSectionRows } from './use-inbox-section-rows.ts'

export interface InboxSectionProps {
  wsId: string
  rows: InboxSectionRows
  /** The window's current path. */
  pathname: string
}

// placeholder: the three tabs, row actions, bulk actions and settings of the inbox
export function InboxSection({ wsId, rows: { items, openKey } }: InboxSectionProps) {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const collapsed = useSidebarTreeStore((tree) => tree.inboxCollapsed)
  const setCollapsed = useSidebarTreeStore((tree) => tree.setInboxCollapsed)
  const { limit } = useSidebarTreeStore((tree) => tree.inboxSettings)
  const unread = useInboxUnreadCount(wsId)
  if (items.length === 0) return null
  return (
    <PanelSection
      label={t(($) => $.nav.inbox)}
      action={<PanelCount value={unread} />}
      collapsed={collapsed}
      onCollapsedChange={setCollapsed}
    >
      <PanelList data-sidebar-list="inbox">
        {items.slice(0, limit).map((item) => {
          const key = inboxRowKey(item)
          return (
            <PanelLink
              key={key}
              href={`${paths.inbox()}?issue=${encodeURIComponent(key)}`}
              label={item.issue_title || item.title || ''}
              active={openKey === key}
              icon={<WorkspaceStatusIcon status={item.issue_status ?? 'todo'} className="size-3.5" />}
              className={item.read ? undefined : 'font-medium text-foreground'}
              trailing={!item.read && <span className="size-1.5 flex-none rounded-full bg-brand" />}
            />
          )
        })}
      </PanelList>
    </PanelSection>
  )
}
