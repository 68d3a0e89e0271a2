/*
 * Shows a comment in the timeline together with the runs that posted it, its reactions and its
 * actions. The first hover or focus wakes the row and mounts the buttons; the menu's groups are
 * built when it is awake or its menu opens. Menu choices return through callbacks that set the
 * picking, editing and deleting state, from which the render picks body, editor, picker or dialog.
 * Changes to the comment leave through the timeline host's actions. A run that explains its own
 * failure can take the place of the comment's body.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { isRunFailureNotice } from '@quorvel/core/issues/timeline/run-failure-notice.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { dropdownPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { ReactionBar } from '@quorvel/ui/components/emoji/reaction-bar.tsx'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { MessageSquare, Reply } from 'lucide-react'
import { useCallback, useRef, useState, type ReactNode } from 'react'
import { WakeupSourceChip } from '../../../issue-wakeups/timeline/wakeup-source-chip.tsx'
import { shouldOpenRowMenu, useRowMenu } from '../../../popups/point-menu.ts'
import { useFirstHover } from '../../../popups/use-first-hover.ts'
import { useContextMenuScope } from '../../../context-menu/context-menu-scopes.ts'
import { MenuActionGroups } from '../../../context-menu/menu-action-groups.tsx'
import { CollectionRowMenu } from '../../../layout/collection-list/collection-row-menu.tsx'
import { revealInRow } from '../../../layout/collection-list/reveal-in-row.ts'
import { CollectionRowContext } from '../../../layout/collection-list/row-context.ts'
import { CommentEdit } from '../editing/comment-edit.tsx'
import { PlacedInlineCommentRun } from '../runs/placed-inline-comment-run.tsx'
import { SteerBadge } from '../runs/steering/steer-badge.tsx'
import { useTimelineHost } from '../timeline-host.ts'
import { useCommentEditor } from '../timeline-views.ts'
import { CommentBody } from './comment-body.tsx'
import { CommentHeader } from './comment-header.tsx'
import { DeleteCommentDialog } from './delete-comment-dialog.tsx'
import { ReactionButton } from './reaction-button.tsx'
import { useCommentMenuGroups } from './use-comment-menu.ts'

export interface CommentRowProps {
  entry: TimelineEntry
  /**
   * Decides whether resolving applies to the whole thread or to this reply. It also suppresses the
   * resolution badge, which is shown on replies only.
   */
  isRoot?: boolean
  /** Whether the comment has resolved its thread. */
  isResolution: boolean
  hasReplies: boolean
  /** Focuses the thread's reply box. Undefined where the reader can't reply. */
  onReply?: (() => void) | undefined
  /** The runs that posted the comment. */
  runs?: readonly CommentRun[] | undefined
  /** A quote of the comment that it answers, unless that is directly above. */
  replyTo?: ReactNode
  /** More buttons in the header. */
  actions?: ReactNode
  /**
   * Passed straight to the header. Rows stick unless the caller says otherwise.
   */
  isSticky?: boolean
}

/**
 * One shared array, so that rows without runs get the same default on each render. An empty
 * literal in the parameter list would be a new array every time.
 */
const noRuns: readonly CommentRun[] = []

/** A comment with its actions. Most buttons and the menu render on the first hover or focus, because a page can have hundreds of comments. */
export function CommentRow({
  entry,
  isRoot = false,
  isResolution,
  hasReplies,
  onReply,
  runs = noRuns,
  replyTo,
  actions,
  isSticky = true,
}: CommentRowProps) {
  const { t } = useT('issues')
  const host = useTimelineHost()
  const { getActorName } = useActorName()
  // Shared by the header's menu button, through CollectionRowContext, and by a context click on
  // the row, which opens the same menu at the pointer.
  const { menu, setMenu, openAtPointer } = useRowMenu()
  const { isAwake, wake, hoverProps } = useFirstHover()
  // Besides opening the picker, this keeps the header's buttons mounted and marks the row as open,
  // so a picker started from the menu has a place to render even if the row was never hovered.
  const [isPicking, setPicking] = useState(false)
  // Looked up by the comment's id, unlike the picking and deleting flags beside it, which are
  // plain state of this component.
  const [isEditing, setEditing] = useCommentEditor(entry.id)
  /** Undefined until the dialog is first opened, so that it isn't mounted for each comment. */
  const [isDeleting, setDeleting] = useState<boolean>()
  // The row's DOM element, filled in by attach below and handed to the menu hook. It is null until
  // the row has mounted, so it can't be read during the first render.
  const row = useRef<Element>(null)
  // Returns functions instead of finished groups, so a page full of comments doesn't build menus
  // that nobody opens. read() runs for the dropdown once the row is awake or its menu is open, and
  // for the context menu when the scope's callback runs.
  const { read, readSelectionActions } = useCommentMenuGroups({
    entry,
    row,
    settles: isRoot ? 'thread' : 'reply',
    isResolution,
    isEditing,
    onReply,
    onEdit: () => setEditing(true),
    // If the button isn't mounted yet, this makes it mount with open already true, and it then
    // renders the picker at once. Without a user id, or while editing, no ReactionButton is
    // rendered.
    onAddReaction: () => setPicking(true),
    // The state goes from undefined to true here and to false when the dialog closes. It doesn't
    // return to undefined, so the dialog stays mounted, closed, after its first use.
    onDelete: () => setDeleting(true),
  })
  // Gives no entry during editing, so the row's actions don't cover the editor's text. The context
  // click handler on the row makes the same exception; keep the two in step.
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
  // The element has two takers, the row ref and the context menu scope, but React accepts one ref.
  // The callback is memoized because React detaches and attaches a ref again whenever its function
  // changes, which would otherwise happen on every render.
  const attach = useCallback(
    (element: Element | null) => {
      row.current = element
      // Returned and not just called, so that a cleanup function, if scope gives one, reaches
      // React.
      return scope(element)
    },
    [scope],
  )
  // The first run for which this comment is merely the failure notice, or undefined. With runs A
  // and B where only B matches, the body is left out, A renders as usual and B gets
  // replacesFailureNotice. With no match the body stays and the flag is false for each run, since
  // no run equals undefined. The editor, when open, is shown in either case.
  const noticeRun = runs.find(({ task }) => isRunFailureNotice(entry, task))
  return (
    <div
      ref={attach}
      data-comment-block=""
      data-menu-row=""
      data-menu-open={menu.open || isPicking || undefined}
      role="presentation"
      {...hoverProps}
      onContextMenu={(event) => {
        // During editing the event is left alone here. Otherwise shouldOpenRowMenu has the say,
        // and deferToContent is set for it because the row holds the comment's own content.
        if (!isEditing && shouldOpenRowMenu(event, { deferToContent: true })) openAtPointer(event)
      }}
    >
      <CommentHeader
        entry={entry}
        isSticky={isSticky}
        marks={
          <>
            <SteerBadge issueId={host.issueId} entry={entry} />
            {entry.actor_type === 'agent' && entry.source_task_id && (
              <WakeupSourceChip issueId={host.issueId} taskId={entry.source_task_id} />
            )}
            {runs.map((run) => (
              <PlacedInlineCommentRun key={run.task.id} run={run} presentation="header" />
            ))}
            {isDeletedComment(entry) && <Badge variant="warning">{t(($) => $.comment.deleted_placeholder)}</Badge>}
            {isResolution && !isRoot && <Badge variant="success">{t(($) => $.comment.resolve.resolution_badge)}</Badge>}
          </>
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
              <CollectionRowMenu label={t(($) => $.comment.more_actions)} contentClassName="w-auto">
                {(isAwake || menu.open) && <MenuActionGroups groups={read()} primitives={dropdownPrimitives} />}
              </CollectionRowMenu>
            </CollectionRowContext>
          </span>
        }
      />
      {replyTo}
      {isEditing ? (
        <CommentEdit entry={entry} onEnd={() => setEditing(false)} />
      ) : (
        !noticeRun && <CommentBody entry={entry} />
      )}
      {runs.map((run) => (
        <PlacedInlineCommentRun key={run.task.id} run={run} replacesFailureNotice={run === noticeRun} />
      ))}
      {!isEditing && entry.reactions && entry.reactions.length > 0 && (
        <ReactionBar
          className="mt-2 pl-9"
          reactions={entry.reactions}
          currentUserId={host.userId}
          onToggle={(emoji) => host.actions.toggleReaction(entry.id, emoji)}
          getActorName={getActorName}
          showPicker={false}
        />
      )}
      {isDeleting !== undefined && (
        <DeleteCommentDialog
          open={isDeleting}
          onOpenChange={setDeleting}
          hasReplies={hasReplies}
          onConfirm={() => {
            // The editor state belongs to the comment's id and isn't reset by the deletion here. A
            // deleted comment can remain in the timeline with a badge, and it should then show no
            // editor.
            setEditing(false)
            // The result is discarded, so the row neither waits for the deletion nor reacts to how
            // it ends.
            void host.actions.deleteComment(entry.id)
          }}
        />
      )}
    </div>
  )
}
