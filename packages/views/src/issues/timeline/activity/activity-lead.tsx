import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { FieldIcon } from '../../fields/field-icon.tsx'
import { PriorityIcon } from '../../glyphs/priority-icon.tsx'
import { WorkspaceStatusIcon } from '../../glyphs/workspace-status-icon.tsx'

const glyph = 'size-3.5'

/** An icon for the new status, priority or date, or else the actor's avatar. */
export function ActivityLead({ entry }: { entry: TimelineEntry }) {
  const { action, details = {}, actor_type, actor_id, actor_name, actor_avatar_url: avatarUrl } = entry
  const { to } = details
  const hasStatus = action === 'status_changed' || action === 'duplicate_unmarked'
  if (action === 'duplicate_marked') return <WorkspaceStatusIcon status="cancelled" className={glyph} />
  if (hasStatus && typeof to === 'string' && to) return <WorkspaceStatusIcon status={to} className={glyph} />
  if (action === 'priority_changed' && typeof to === 'string') return <PriorityIcon priority={to} className={glyph} />
  if (action === 'start_date_changed') return <FieldIcon field="start_date" size={14} />
  if (action === 'due_date_changed') return <FieldIcon field="due_date" size={14} />
  return (
    <ActorAvatar
      actorType={actor_type}
      actorId={actor_id}
      {...(actor_name && { name: actor_name })}
      {...(avatarUrl !== undefined && { avatarUrl })}
      size="xs"
      profileRequiresDirectoryEntry
    />
  )
}
