/*
 * Shows the workspace's members in a searchable popup and reports the ID of the one that is
 * clicked. Which members are checked or hidden is decided by the caller through `selectedIds` and
 * `hiddenIds`; this component keeps just the open state and the search text. The same file
 * supplies the content and the classes of a matching button, which callers pass in as `trigger`
 * and `triggerRender`.
 */
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { LongList } from '../../pickers/long-list.tsx'
import { PickerEmpty, PickerItem } from '../../pickers/picker-item.tsx'
import { PropertyPicker, type PropertyPickerProps } from '../../pickers/property-picker.tsx'

/**
 * A constant outside the component, so the memo below sees the same empty array on each render
 * while there is no data.
 */
const nobody: Member[] = []

interface MemberListPickerProps extends Pick<PropertyPickerProps, 'trigger' | 'triggerRender' | 'align'> {
  searchPlaceholder?: string
  /** The ids of members that have a check mark. */
  selectedIds?: readonly string[]
  /** The ids of members that aren't listed. */
  hiddenIds?: readonly string[]
  /**
   * Is also called for a member that is already checked. The caller decides whether that removes
   * the member.
   */
  onPick: (userId: string) => void
  /** Closes the list after a selection. By default it stays open, so that several members can be chosen. */
  closesOnPick?: boolean
  /**
   * Hears of every change of the open state, including the close that follows a pick.
   */
  onOpenChange?: (open: boolean) => void
}

/** Selects members of the workspace, for example subscribers. */
export function MemberListPicker({
  searchPlaceholder,
  selectedIds = [],
  hiddenIds = [],
  onPick,
  closesOnPick = false,
  onOpenChange,
  ...button
}: MemberListPickerProps) {
  const { t } = useT('autopilots')
  const { data: members = nobody } = useQuery(memberListOptions(useWorkspaceId()))
  const nameMatches = useNameMatch()
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  // Filters only while the list is open, so a closed picker does no name matching however many
  // members there are. A member has to pass both tests: not hidden, and a name that matches the
  // search.
  const shown = useMemo(
    () =>
      open ? members.filter(({ user_id, name }) => !hiddenIds.includes(user_id) && nameMatches(name, search)) : nobody,
    [open, members, hiddenIds, search, nameMatches],
  )
  // Opening and closing both go through here. Calling `setOpen` directly would leave the parent's
  // `onOpenChange` uninformed.
  const change = (next: boolean) => {
    setOpen(next)
    onOpenChange?.(next)
  }
  return (
    <PropertyPicker
      {...button}
      open={open}
      onOpenChange={change}
      width="w-60"
      searchable
      searchPlaceholder={searchPlaceholder ?? t(($) => $.dialog.subscribers_search_placeholder)}
      onSearchChange={setSearch}
    >
      <LongList entries={shown}>
        {({ user_id, name }) => (
          <PickerItem
            key={user_id}
            selected={selectedIds.includes(user_id)}
            onClick={() => {
              // The pick is reported before the close, so a parent that acts in `onOpenChange` has
              // already received the ID.
              onPick(user_id)
              if (closesOnPick) change(false)
            }}
          >
            <ActorAvatar actorType="member" actorId={user_id} size="xs" profileLink={false} />
            <span className="truncate">{name}</span>
          </PickerItem>
        )}
      </LongList>
      {open && shown.length === 0 && <PickerEmpty />}
    </PropertyPicker>
  )
}

/** The dashed button that opens a `MemberListPicker`. */
export const AddMemberButton = ({ label }: { label: string }) => (
  <>
    <Plus size={14} />
    {label}
  </>
)
/**
 * Belongs on the button element given as `triggerRender`. `AddMemberButton` renders only the icon
 * and label that go inside it.
 */
export const addMemberClass =
  'inline-flex h-7 flex-none cursor-pointer items-center gap-1 rounded-button-sm border border-dashed border-input px-2 text-caption text-muted-foreground hover:text-foreground'
