import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { DocComment } from '@quorvel/core/api/endpoints/docs.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useCreateDocComment, useDeleteDocComment, useSetDocCommentResolved } from '@quorvel/core/docs/doc-mutations.ts'
import type { DocThread } from '@quorvel/core/docs/doc-threads.ts'
import { commentDraftKeys, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { AvatarGroup } from '@quorvel/ui/components/avatar-group.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { prefersReducedMotion } from '@quorvel/ui/lib/motion.ts'
import { Check } from 'lucide-react'
import { useEffect, useRef, useState, type KeyboardEvent } from 'react'
import { toast } from 'sonner'
import { ActorMark } from '../../actors/actor-mark.tsx'
import { RelativeTime } from '../../layout/relative-time.tsx'
import { Confirm } from '../../modals/confirm.tsx'
import { Composer } from './composer.tsx'
import { DocThreadRun } from './doc-thread-run.tsx'
import { Message } from './message.tsx'
import { Quote } from './quote.tsx'
import { Reveal } from './reveal.tsx'

interface ThreadCardProps {
  docId: string
  thread: DocThread
  /** The agents' runs to show in the discussion, oldest first. */
  runs: readonly AgentTask[]
  /** True if the discussion is expanded, with its replies and a reply field. */
  active: boolean
  /** Whether the reply field has the focus at first. */
  startsReply: boolean
  /** True if the passage is no longer in the text. */
  missing: boolean
  onActivate: () => void
  onResolvedChange: (resolved: boolean) => void
}

export function ThreadCard({
  docId,
  thread: { root, replies },
  runs,
  active,
  startsReply,
  missing,
  onActivate,
  onResolvedChange,
}: ThreadCardProps) {
  const { t } = useT('docs')
  const { t: issues } = useT('issues')
  const { getActorName } = useActorName()
  const card = useRef<HTMLDivElement>(null)
  const { mutateAsync: setResolved, isPending } = useSetDocCommentResolved(docId)
  const { mutateAsync: reply } = useCreateDocComment(docId)
  const deleteOf = useDeleteOwnMessage(docId)
  const deleteRoot = deleteOf(root)
  const [isAskingToDelete, setAskingToDelete] = useState(false)
  const isResolved = Boolean(root.resolvedAt)

  const draftKey = commentDraftKeys.doc(docId, root.id)
  // A reply that is being written stays when a colleague resolves the discussion.
  const hasDraft = useCommentDraftStore(({ drafts }) => Boolean(drafts[draftKey]?.content))

  const scrollIntoView = () => bringIntoView(card.current)
  /** False if the discussion was opened by its passage. The caret must then stay in the text. */
  const [isReplying, setReplying] = useState(startsReply)
  useEffect(() => {
    if (!active) return undefined
    bringIntoView(card.current)
    return () => setReplying(false)
  }, [active])

  const toggleResolved = async () => {
    try {
      await setResolved({ commentId: root.id, resolved: !isResolved })
      onResolvedChange(!isResolved)
    } catch {
      toast.error(t(($) => $.comments.errors.resolve))
    }
  }
  const openByClick = () => {
    // If the person has selected text in the card, it must stay selected.
    setReplying(document.getSelection()?.type !== 'Range')
    onActivate()
  }
  const openByKey = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
    event.preventDefault()
    setReplying(true)
    onActivate()
  }
  return (
    <div
      ref={card}
      role="group"
      aria-label={root.anchorQuote ?? ''}
      data-doc-thread={root.id}
      data-active={active || undefined}
      {...(!active && { tabIndex: 0, onClick: openByClick, onKeyDown: openByKey })}
      className={cn(
        'group/card flex flex-col gap-2 rounded-lg border border-surface-border p-3 focus-inset',
        active ? 'bg-surface shadow-(--surface-shadow)' : 'cursor-pointer hover:bg-surface-hover',
      )}
    >
      <Quote text={root.anchorQuote ?? ''} missing={missing} painted={!isResolved || active}>
        <Button
          variant="ghost"
          size="xs"
          disabled={isPending}
          className={cn(
            !active &&
              !isResolved &&
              'opacity-0 group-hover/card:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-100',
          )}
          onClick={(event) => {
            event.stopPropagation()
            void toggleResolved()
          }}
        >
          {isResolved ? t(($) => $.comments.reopen) : t(($) => $.comments.resolve)}
        </Button>
      </Quote>
      <Message
        comment={root}
        clamp={!active}
        // Without the first message, its replies are gone, too.
        onDelete={deleteRoot && (replies.length > 0 ? () => setAskingToDelete(true) : deleteRoot)}
      />
      {deleteRoot && (
        <Confirm
          open={isAskingToDelete}
          onOpenChange={setAskingToDelete}
          title={issues(($) => $.comment.delete_title)}
          description={issues(($) => $.comment.delete_desc_with_replies)}
          cancelLabel={issues(($) => $.comment.cancel_action)}
          confirmLabel={issues(($) => $.comment.delete_action)}
          destructive
          onConfirm={deleteRoot}
        />
      )}
      {replies.length > 0 && (
        <Reveal show={active} onShown={scrollIntoView}>
          <div className="flex flex-col gap-2">
            {replies.map((comment) => (
              <Message key={comment.id} comment={comment} onDelete={deleteOf(comment)} />
            ))}
          </div>
        </Reveal>
      )}
      {runs.map((run) => (
        <DocThreadRun key={run.id} docId={docId} run={run} />
      ))}
      {!active && <ReplySummary replies={replies} />}
      {isResolved && (
        <p className="flex items-center gap-1.5 text-caption text-muted-foreground">
          <Check size={14} aria-hidden className="flex-none text-success" />
          <span className="min-w-0 truncate">
            {t(($) => $.comments.resolved_by, {
              name: getActorName(root.resolvedByType ?? 'member', root.resolvedById ?? ''),
            })}
            {root.resolvedAt && (
              <>
                {' · '}
                <RelativeTime date={root.resolvedAt} />
              </>
            )}
          </span>
        </p>
      )}
      {(!isResolved || hasDraft) && (
        <Reveal show={active} onShown={scrollIntoView}>
          <Composer
            focusRequest={isReplying}
            placeholder={t(($) => $.comments.reply_placeholder)}
            submitLabel={t(($) => $.comments.reply)}
            draftKey={draftKey}
            onSubmit={(content) => reply({ content, parentId: root.id })}
          />
        </Reveal>
      )}
    </div>
  )
}

const bringIntoView = (card: HTMLElement | null) =>
  card?.scrollIntoView({ block: 'nearest', behavior: prefersReducedMotion() ? 'auto' : 'smooth' })

/** Returns the delete function of a message, or undefined if somebody else wrote it. */
function useDeleteOwnMessage(docId: string) {
  const { t } = useT('docs')
  const userId = useAuthStore(({ user }) => user?.id)
  const { mutateAsync: remove } = useDeleteDocComment(docId)
  return ({ id, authorType, authorId }: DocComment) =>
    authorType === 'member' && authorId === userId
      ? () =>
          void remove(id).then(
            // The panel keeps showing a deleted discussion while it has an unsent reply.
            () => useCommentDraftStore.getState().clearDraft(commentDraftKeys.doc(docId, id)),
            () => toast.error(t(($) => $.comments.errors.delete)),
          )
      : undefined
}

export function ReplySummary({ replies }: { replies: readonly DocComment[] }) {
  const { t } = useT('docs')
  const last = replies.at(-1)
  if (!last) return null
  const authors = new Map(
    replies.map(({ authorType, authorId }) => [`${authorType}:${authorId}`, { authorType, authorId }]),
  )
  return (
    <div className="flex items-center gap-2 text-caption text-muted-foreground">
      <AvatarGroup>
        {[...authors].slice(0, 3).map(([key, { authorType, authorId }]) => (
          <ActorMark key={key} actorType={authorType} actorId={authorId} size="xs" />
        ))}
      </AvatarGroup>
      <span>
        {t(($) => $.comments.replies, { count: replies.length })} · <RelativeTime date={last.createdAt} />
      </span>
    </div>
  )
}
