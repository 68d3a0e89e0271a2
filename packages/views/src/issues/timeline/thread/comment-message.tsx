/*
 * Shows one comment and holds the state of what is being done with it: menu open, emoji picker
 * open, editing, asking to delete. The first pointer contact mounts the buttons. A choice in the
 * menu comes back through the callbacks given to useCommentMenuGroups, which flip that state, and
 * the render then swaps the body for the editor or opens the picker or dialog. Reactions and the
 * confirmed deletion go out through the timeline host's actions.
 */
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { dropdownPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { MessageSquare, Reply } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { shouldOpenRowMenu, useRowMenu } from '../../../popups/point-menu.ts'
import { useContextMenuScope } from '../../../context-menu/context-menu-scopes.ts'
import { MenuActionGroups } from '../../../context-menu/menu-action-groups.tsx'
import { CollectionRowMenu } from '../../../layout/collection-list/collection-row-menu.tsx'
import { revealInRow } from '../../../layout/collection-list/reveal-in-row.ts'
import { CollectionRowContext } from '../../../layout/collection-list/row-context.ts'
import { CommentEdit } from '../editing/comment-edit.tsx'
import { useTimelineHost } from '../timeline-host.ts'
import { CommentBody } from './comment-body.tsx'
import { CommentHeader } from './comment-header.tsx'
import { DeleteCommentDialog } from './delete-comment-dialog.tsx'
import { ReactionButton } from './reaction-button.tsx'
import { useCommentMenuGroups } from './use-comment-menu.ts'

export interface CommentMessageProps {
  entry: TimelineEntry
  /** It settled its thread. */
  isResolution: boolean
  /**
   * Chooses the wording of the delete dialog and has no other effect here.
   */
  hasReplies: boolean
  /** Puts the caret into the thread's reply. Nothing where nobody may write. */
  onReply?: (() => void) | undefined
  /** What stands between head and words. */
  above?: ReactNode
  /** More buttons in the head. */
  actions?: ReactNode
}

/** One comment with everything that can be done with it. Its buttons and menus come with the pointer or the focus. */
export function CommentMessage({ entry, isResolution, hasReplies, onReply, above, actions }: CommentMessageProps) {
  const { t } = useT('issues')
  const host = useTimelineHost()
  // One menu state serves two ways in: the button in the head, which gets it through
  // CollectionRowContext, and a context click on the row, which calls openAtPointer.
  const { menu, setMenu, openAtPointer } = useRowMenu()
  // Goes to true once and is never set back here, so the buttons stay mounted after the pointer
  // has left.
  const [isAwake, setAwake] = useState(false)
  // Also keeps the head's buttons mounted, because the picker can be opened from the menu while
  // the row isn't awake.
  const [isPicking, setPicking] = useState(false)
  const [isEditing, setEditing] = useState(false)
  /** Nothing until somebody has asked for it. */
  const [isDeleting, setDeleting] = useState<boolean>()
  // A parent id that is missing, null or empty counts as a root. A root settles its thread and
  // gets no resolution badge; a reply that settled the thread does get one.
  const isRoot = !entry.parent_id
  // The groups are built on call, not on render. The dropdown calls read() only once the row is
  // awake or the menu is open, and the context menu scope calls it from its own callback.
  const { read, readSelectionActions, finalFocus } = useCommentMenuGroups({
    entry,
    settles: isRoot ? 'thread' : 'reply',
    isResolution,
    isEditing,
    onReply,
    onEdit: () => setEditing(true),
    // ReactionButton takes its initial state from open. If this choice is what mounts it, it
    // therefore starts with the picker and skips the plain button. It needs a signed-in user and a
    // comment that isn't being edited.
    onAddReaction: () => setPicking(true),
    // Only opens the dialog. The comment is deleted in the dialog's onConfirm.
    onDelete: () => setDeleting(true),
  })
  // While the comment is being edited the row offers no context menu entry of its own, which
  // matches the check in onContextMenu below.
  const scope = useContextMenuScope(() =>
    isEditing
      ? undefined
      : {
          label: t(($) => $.comment.actions_label),
          icon: MessageSquare,
          groups: read(),
          selectionActions: readSelectionActions,
        },
  )
  // Reaches the row in two ways, as the pointer handler and through CollectionRowContext. Both are
  // dropped once the row is awake, so later pointer entries cause no state update.
  const wake = () => setAwake(true)
  return (
    <div
      ref={scope}
      data-comment-block=""
      data-menu-row=""
      data-menu-open={menu.open || isPicking || undefined}
      role="presentation"
      onPointerEnter={isAwake ? undefined : wake}
      onContextMenu={(event) => {
        if (!isEditing && shouldOpenRowMenu(event, { deferToContent: true })) openAtPointer(event)
      }}
    >
      <CommentHeader
        entry={entry}
        marks={
          isResolution && !isRoot && <Badge variant="success">{t(($) => $.comment.resolve.resolution_badge)}</Badge>
        }
        actions={
          <span data-comment-actions="" className="-mr-1.5 ml-auto flex flex-none items-center">
            {(isAwake || isPicking) && (
              <>
                {actions}
                {onReply && (
                  <DeferredTooltip
                    content={t(($) => $.comment.reply_action)}
                    trigger={
                      <Button
                        variant="ghost"
                        size="icon-xs"
                        aria-label={t(($) => $.comment.reply_action)}
                        className={revealInRow}
                        onClick={onReply}
                      >
                        <Reply />
                      </Button>
                    }
                  />
                )}
                {host.userId && !isEditing && (
                  <ReactionButton
                    open={isPicking}
                    onOpenChange={setPicking}
                    onSelect={(emoji) => host.actions.toggleReaction(entry.id, emoji)}
                    className={revealInRow}
                  />
                )}
              </>
            )}
            <CollectionRowContext value={{ menu, setMenu, ...(!isAwake && { wake }) }}>
              <CollectionRowMenu
                label={t(($) => $.comment.more_actions)}
                finalFocus={finalFocus}
                contentClassName="w-auto"
              >
                {(isAwake || menu.open) && <MenuActionGroups groups={read()} primitives={dropdownPrimitives} />}
              </CollectionRowMenu>
            </CollectionRowContext>
          </span>
        }
      />
      {above}
      {isEditing ? <CommentEdit entry={entry} onEnd={() => setEditing(false)} /> : <CommentBody entry={entry} />}
      {isDeleting !== undefined && (
        <DeleteCommentDialog
          open={isDeleting}
          onOpenChange={setDeleting}
          hasReplies={hasReplies}
          onConfirm={() => void host.actions.deleteComment(entry.id)}
        />
      )}
    </div>
  )
}
