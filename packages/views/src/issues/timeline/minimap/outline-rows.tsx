/*
 * Renders the outline's list: one row for each landmark, with details that depend on its kind.
 * Threads show their participants, replies their author and time, and sub-issues their progress.
 * Pointer entry and focus report a row through `onShow`, a click goes to `onJump`, and the fold
 * button of a resolved thread calls `onToggleReplies`. The rows keep no state, so what is active
 * or unfolded comes from the parent.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { ProgressRing } from '@quorvel/ui/components/progress-ring.tsx'
import { ChevronRight, CircleCheck } from 'lucide-react'
import { useId, type MouseEvent } from 'react'
import { ActorMark } from '../../../actors/actor-mark.tsx'
import { RelativeTime } from '../../../layout/relative-time.tsx'
import type { MinimapItem, MinimapThread } from './build-items.ts'
import type { MinimapTitles } from './use-minimap-titles.ts'

/**
 * With five participants, three avatars and a `+2` appear.
 */
const SHOWN_PARTICIPANTS = 3

export interface SubIssueCounts {
  done: number
  total: number
}

interface OutlineRowsProps
  extends MinimapTitles, Pick<OutlineRowProps, 'subIssues' | 'onShow' | 'onJump' | 'onToggleReplies'> {
  items: readonly MinimapItem[]
  /**
   * Undefined while the card plays its exit animation, when the rows are still rendered but none
   * is marked.
   */
  activeId: string | undefined
  /** Ids of resolved threads whose replies are listed. */
  unfolded: readonly string[]
}

/**
 * The two title functions are called here and not passed on, so a row gets finished strings.
 */
export const OutlineRows = ({ items, activeId, unfolded, titleOf, labelOf, ...rest }: OutlineRowsProps) =>
  items.map((item) => (
    <OutlineRow
      key={item.id}
      item={item}
      title={titleOf(item)}
      label={labelOf(item)}
      isActive={item.id === activeId}
      isUnfolded={item.kind === 'thread' && unfolded.includes(item.id)}
      {...rest}
    />
  ))

interface OutlineRowProps {
  item: MinimapItem
  title: string
  /**
   * The accessible name. It replaces the button's content for assistive technology and can say
   * more than `title`, such as who wrote a reply.
   */
  label: string
  isActive: boolean
  subIssues: SubIssueCounts | undefined
  /**
   * False for each kind but a thread.
   */
  isUnfolded: boolean
  onShow: (id: string) => void
  onJump: (id: string, event: MouseEvent<HTMLElement>) => void
  onToggleReplies: (threadId: string) => void
}

/**
 * The jump button and the fold button are siblings, because a button must not contain another one.
 * Hooks have to run for each kind of row, so a row without participants passes an empty list to
 * `useNames`.
 */
function OutlineRow(props: OutlineRowProps) {
  const { item, title, label, isActive, subIssues, isUnfolded, onShow, onJump, onToggleReplies } = props
  const { t } = useT('issues')
  // Ties the button to a hidden text. Its `aria-label` hides the content from assistive
  // technology, so progress and participants would otherwise go unannounced.
  const description = useId()
  const { kind, thread } = item
  const names = useNames(kind === 'thread' ? thread.participants : noEntries)
  const counts = kind === 'subIssues' ? subIssues : undefined
  const progress = counts && t(($) => $.detail.sub_issues_nav_progress, { ...counts })
  // Sub-issues are described by their progress and threads by the names of their participants. For
  // the description and for replies the join yields an empty string, so neither the hidden text
  // nor the reference to it is rendered.
  const described = progress ?? names.join(', ')
  // Replies of an unresolved thread are listed at all times, so there is nothing to fold.
  const hasReplies = kind === 'thread' && thread.resolved && thread.replies.length > 0
  return (
    <div className={cn('flex items-center', kind === 'reply' && 'ml-4 border-l border-border pl-1.5')}>
      <button
        type="button"
        aria-label={label}
        aria-describedby={described ? description : undefined}
        data-outline-id={item.id}
        onPointerEnter={() => onShow(item.id)}
        onFocus={() => onShow(item.id)}
        onClick={(event) => onJump(item.id, event)}
        className={cn(
          'focus-inset flex h-7 min-w-0 flex-1 items-center gap-2 rounded-sm px-2 text-left text-label font-normal hover:bg-surface-hover',
          isActive && 'font-medium text-brand',
        )}
      >
        {kind === 'reply' && <EntryAvatar entry={item.entry} />}
        <span className="min-w-0 flex-1 truncate">{title}</span>
        {counts && (
          <span
            role="progressbar"
            aria-label={title}
            aria-valuemin={0}
            aria-valuemax={counts.total}
            aria-valuenow={counts.done}
            aria-valuetext={progress}
            className="flex flex-none items-center gap-1 text-caption text-muted-foreground tabular-nums"
          >
            <ProgressRing {...counts} size={14} />
            {counts.done}/{counts.total}
          </span>
        )}
        {kind === 'thread' && thread.resolved && (
          <ResolvedMark label={t(($) => $.comment.resolve.thread_resolved_badge)} />
        )}
        {kind === 'thread' && <Participants thread={thread} names={names} />}
        {kind === 'reply' && thread.resolutionReplyId === item.id && (
          <ResolvedMark label={t(($) => $.comment.resolve.resolution_badge)} />
        )}
        {kind === 'reply' && (
          <RelativeTime date={item.entry.created_at} className="flex-none text-caption text-faint-foreground" />
        )}
        {described && (
          <span id={description} hidden>
            {described}
          </span>
        )}
      </button>
      {hasReplies && (
        <button
          type="button"
          aria-expanded={isUnfolded}
          aria-label={
            isUnfolded
              ? t(($) => $.detail.thread_nav_hide_replies)
              : t(($) => $.detail.thread_nav_show_replies, { count: thread.replies.length })
          }
          onPointerEnter={() => onShow(item.id)}
          onFocus={() => onShow(item.id)}
          onClick={() => onToggleReplies(thread.id)}
          className="focus-inset flex h-7 flex-none items-center gap-0.5 rounded-sm px-1.5 text-caption text-muted-foreground tabular-nums hover:bg-surface-hover"
        >
          {thread.replies.length}
          <ChevronRight
            size={14}
            aria-hidden
            className={cn('transition-[rotate] duration-150 motion-reduce:transition-none', isUnfolded && 'rotate-90')}
          />
        </button>
      )}
    </div>
  )
}

const noEntries: readonly TimelineEntry[] = []

/**
 * A name on the entry itself wins over the lookup by type and id. An empty name also falls through
 * to the lookup.
 */
function useNames(entries: readonly TimelineEntry[]): string[] {
  const { getActorName } = useActorName()
  return entries.map(({ actor_name, actor_type, actor_id }) => actor_name || getActorName(actor_type, actor_id))
}

const ResolvedMark = ({ label }: { label: string }) => (
  <CircleCheck size={14} role="img" aria-label={label} className="flex-none text-success" />
)

/**
 * `names` must be in the order of `participants`, because they are matched by position: the avatar
 * at index 1 gets `names[1]` as its tooltip. Names from index 3 on have no avatar and share the
 * tooltip of the counter.
 */
function Participants({ thread: { participants }, names }: { thread: MinimapThread; names: readonly string[] }) {
  const others = names.slice(SHOWN_PARTICIPANTS)
  return (
    <span className="flex flex-none items-center [&>*+*]:-ml-1">
      {participants.slice(0, SHOWN_PARTICIPANTS).map((entry, at) => (
        <span key={entry.id} title={names[at]} className="flex">
          <EntryAvatar entry={entry} />
        </span>
      ))}
      {others.length > 0 && (
        <span
          title={others.join(', ')}
          className="grid h-4 min-w-4 place-items-center rounded-full bg-muted px-1 text-micro text-muted-foreground"
        >
          +{others.length}
        </span>
      )}
    </span>
  )
}

/**
 * An absent or empty name or image address is left out of the props altogether, not passed as
 * undefined.
 */
const EntryAvatar = ({
  entry: { actor_type, actor_id, actor_name, actor_avatar_url: avatarUrl },
}: {
  entry: TimelineEntry
}) => (
  <ActorMark
    actorType={actor_type}
    actorId={actor_id}
    {...(actor_name && { name: actor_name })}
    {...(avatarUrl && { avatarUrl })}
    size="xs"
  />
)
