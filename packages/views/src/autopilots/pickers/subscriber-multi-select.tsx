/*
 * Edits a list of subscriber IDs that the caller owns. Chips show the selected members and remove
 * them, while the picker next to them toggles members in the same list. Both ways end in
 * `onChange` with the complete new list, and nothing is stored here. The picker stays open after a
 * pick, so several people can be added in a row.
 */
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { X } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { AddMemberButton, addMemberClass, MemberListPicker } from './member-list-picker.tsx'

interface SubscriberMultiSelectProps {
  /** The ids of the subscribers, in the order in which they were added. */
  selectedIds: readonly string[]
  /**
   * Receives the whole list after a change, not just the ID that was added or removed.
   */
  onChange: (ids: string[]) => void
}

/** Shows the followers of an autopilot's issues as chips. */
export function SubscriberMultiSelect({ selectedIds, onChange }: SubscriberMultiSelectProps) {
  const { t } = useT('autopilots')
  // The chips are made from the members and not from `selectedIds`, so they follow the order of
  // the member list. With members A, B, C and the selection C, A, the chips read A, C. A selected
  // ID without a member has no chip, but it stays in the list when another one is removed.
  const { data: members = [] } = useQuery(memberListOptions(useWorkspaceId()))
  return (
    <div className="flex flex-wrap items-center gap-1.5">
      {members
        .filter(({ user_id }) => selectedIds.includes(user_id))
        .map(({ user_id, name }) => (
          <span
            key={user_id}
            className="inline-flex h-7 items-center gap-1.5 rounded-button-sm border border-surface-border pr-0.5 pl-1.5 text-caption"
          >
            <ActorAvatar actorType="member" actorId={user_id} size="xs" profileLink={false} />
            <span className="max-w-32 truncate">{name}</span>
            <IconButton
              size="icon-xs"
              value={user_id}
              label={t(($) => $.dialog.subscribers_remove_tooltip)}
              onClick={() => onChange(selectedIds.filter((id) => id !== user_id))}
            >
              <X />
            </IconButton>
          </span>
        ))}
      <MemberListPicker
        align="start"
        selectedIds={selectedIds}
        onPick={(userId) => onChange(toggled(selectedIds, userId))}
        triggerRender={<button type="button" className={addMemberClass} />}
        trigger={<AddMemberButton label={t(($) => $.dialog.subscribers_add)} />}
      />
    </div>
  )
}
