/*
 * Renders one notification as a row that acts as a button, with an archive or restore button and a
 * menu inside it. A plain click or an activation key hands the whole item to the parent through
 * onClick, while a click with another intent, such as a background tab, navigates to the issue's
 * path if the item has one. The inner button passes only the id to onAction. The row keeps no
 * state of its own: selection, view and both callbacks come from the parent.
 */
import { getInboxDisplayTitle } from '@quorvel/core/inbox/display-title.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Archive, ArchiveRestore } from 'lucide-react'
import { memo } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'
import { resolveClickIntent } from '../../navigation/click-intent.ts'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { shouldOpenRowMenu } from '../../popups/point-menu.ts'
import { handleRowActivationKey } from '../../popups/row-activation-key.ts'
import { IssueAgentActivityIndicator } from '../../runs/issue-agent-activity-indicator.tsx'
import { InboxRowMenu, useInboxContextMenu } from '../menus/inbox-context-menu.tsx'
import { type InboxMenuView, useInboxIssuePath } from '../menus/use-inbox-item-actions.ts'
import { actorOf, InboxDetailLabel } from '../rows/inbox-detail-label.tsx'
import { useTimeAgo } from '../rows/notification-texts.ts'
import { InboxUnreadDot } from '../rows/unread-dot.tsx'

interface InboxListItemProps {
  item: InboxItem
  view: InboxMenuView
  isSelected: boolean
  onClick: (item: InboxItem) => void
  /** Archives the notification or, in the archive, restores it. */
  onAction: (id: string) => void
}

/** A notification in the list for narrow windows. */
export const InboxListItem = memo(function InboxListItem({
  item,
  view,
  isSelected,
  onClick,
  onAction,
}: InboxListItemProps) {
  const { t } = useT('inbox')
  const timeAgo = useTimeAgo()
  const navigate = useIntentNavigate()
  // Null if the item has no path to navigate to. Each click on the row then selects it, whatever
  // modifier is held, and a middle click does nothing.
  const issuePath = useInboxIssuePath()(item)
  const openMenu = useInboxContextMenu()
  const isArchive = view === 'archived'
  // Archived rows don't show as unread, even if read is false. The dot and the bold title both
  // follow this value, while data-read keeps the item's own flag.
  const unread = !item.read && !isArchive
  const actionLabel = isArchive ? t(($) => $.list.unarchive_tooltip) : t(($) => $.list.archive_tooltip)
  const { issue_status: status, issue_id: issueId } = item
  // Shared by the click and keyboard handlers, so both ways of activating the row lead to the same
  // selection.
  const select = () => onClick(item)
  return (
    <div
      role="button"
      tabIndex={0}
      data-qv="inbox-item"
      data-read={item.read}
      data-selected={isSelected}
      className={cn(
        'group/item relative mx-2 flex items-center gap-3 rounded-nav-item px-3 py-2.5 focus-inset outline-none',
        'data-[selected=true]:bg-accent data-[selected=false]:hover:bg-surface-hover data-popup-open:bg-surface-hover',
      )}
      onClick={(event) => {
        // A push intent means opening in place, which here is selecting the row rather than
        // leaving the inbox for the issue's page.
        const intent = resolveClickIntent(event)
        if (issuePath === null || intent === 'push') select()
        else navigate(issuePath, intent, item.issue_title)
      }}
      onAuxClick={(event) => {
        // The auxclick event also fires for the right button, which is button 2, so only button 1,
        // the middle one, gets through. An event already marked with preventDefault is left alone,
        // so it isn't acted on twice.
        if (issuePath === null || event.defaultPrevented || event.button !== 1) return
        event.preventDefault()
        navigate(issuePath, 'background-tab', item.issue_title)
      }}
      onKeyDown={(event) => handleRowActivationKey(event, select)}
      onContextMenu={(event) => {
        // Without a menu opener, or if shouldOpenRowMenu declines the event, this handler does
        // nothing and leaves the event as it is.
        if (openMenu && shouldOpenRowMenu(event)) openMenu(item, event)
      }}
    >
      <ActorAvatar {...actorOf(item)} size="lg" profileLink={false} enableHoverCard />
      <div className="min-w-0 flex-1">
        <div className="flex h-6 items-center gap-2">
          <InboxUnreadDot shown={unread} />
          <span
            className={cn('min-w-0 flex-1 truncate', unread ? 'font-medium text-foreground' : 'text-muted-foreground')}
          >
            {getInboxDisplayTitle(item)}
          </span>
          <DeferredTooltip
            content={actionLabel}
            trigger={
              <button
                type="button"
                aria-label={actionLabel}
                // Hidden instead of transparent, because assistive technology can't handle a control inside a button.
                className="invisible hidden size-6 flex-none place-items-center rounded-xs text-muted-foreground group-hover/item:visible group-focus-visible/item:visible group-has-focus-visible/item:visible hover:bg-accent hover:text-foreground [&>svg]:size-4 [@media(hover:hover)]:grid"
                onClick={(event) => {
                  // The button sits inside the clickable row. Without this, the click would bubble
                  // up and also select the item that is being archived or restored.
                  event.stopPropagation()
                  onAction(item.id)
                }}
              >
                {isArchive ? <ArchiveRestore /> : <Archive />}
              </button>
            }
          />
          <InboxRowMenu item={item} view={view} />
        </div>
        <div className="flex items-center gap-2 text-caption text-muted-foreground">
          <span className="min-w-0 flex-1 truncate">
            <InboxDetailLabel item={item} />
          </span>
          {issueId && <IssueAgentActivityIndicator issueId={issueId} hoverCard={false} />}
          {status && <ItemStatus ws={item.workspace_id} status={status} />}
          <span className="flex-none text-faint-foreground">{timeAgo(item.created_at)}</span>
        </div>
      </div>
    </div>
  )
})

/**
 * A component of its own because useStatusLabel is a hook and can't be called conditionally in the
 * row. Items without a status don't mount it, so they don't run the hook.
 */
function ItemStatus({ ws, status }: { ws: string; status: string }) {
  const labelOf = useStatusLabel(ws)
  return (
    <span title={labelOf(status)} className="flex flex-none">
      <WorkspaceStatusIcon wsId={ws} status={status} className="size-3.5" />
    </span>
  )
}
