import { useCommentTriggerPreview } from '@quorvel/core/issues/timeline/use-comment-trigger-preview.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { TriangleAlert } from 'lucide-react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { blockedReasonLabel } from '../../../editor/extensions/mention/blocked-reason-label.ts'

interface CommentRecipientsProps {
  issueId: string
  content: string
  parentId?: string
  editingCommentId?: string
}

const MOST_AVATARS = 3

/** Which agents will read a text once it is sent, and why one can't. */
// placeholder: the choice whether an agent reads it now, after its run, or not at all
export function CommentRecipients({ issueId, content, parentId, editingCommentId }: CommentRecipientsProps) {
  const { t } = useT('issues')
  const locale = useLocale()
  const { agents, blocked } = useCommentTriggerPreview({ issueId, content, parentId, editingCommentId })
  const names = agents.map(({ name }) => name)
  return (
    <span role="status" className="flex min-w-0 items-center gap-1.5 text-caption text-muted-foreground">
      {agents.slice(0, MOST_AVATARS).map(({ id, name, avatar_url }) => (
        <ActorAvatar
          key={id}
          actorType="agent"
          actorId={id}
          name={name}
          avatarUrl={avatar_url}
          size="xs"
          profileLink={false}
        />
      ))}
      {names.length > 0 && (
        <span className="truncate">
          {t(($) => $.comment.will_read, {
            count: names.length,
            names: new Intl.ListFormat(locale).format(names),
          })}
        </span>
      )}
      {blocked[0] && (
        <span className="flex min-w-0 items-center gap-1 text-warning">
          <TriangleAlert size={14} />
          <span className="truncate">{blockedReasonLabel(blocked[0].reason_code, t)}</span>
        </span>
      )}
    </span>
  )
}
