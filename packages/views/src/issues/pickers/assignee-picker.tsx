/*
 * Offers the choice of an assignee in two forms: as a popup with its own trigger, and as a panel
 * inside a menu. Both keep the search text in their own state, because the surrounding picker
 * holds the search field while the rows inside need the text for their choices. A pick travels
 * from the rows to `onUpdate`, and only then is the popup or the menu closed.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { UserRoundMinus } from 'lucide-react'
import { useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import {
  AssigneeOptions,
  type AssigneeOptionsProps,
  type Assignment,
  type CurrentAssignee,
} from './assignee-options.tsx'
import { deferPicker } from '../../pickers/defer-picker.tsx'
import { PickerPanel } from '../../pickers/picker-panel.tsx'
import type { PickerProps } from '../../pickers/picker-props.ts'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { useAssigneeChoices } from './use-assignee-choices.ts'
import { usePickerOpen } from '../../pickers/use-picker-open.ts'

export interface AssigneePickerProps extends PickerProps<Assignment>, CurrentAssignee {
  /** Whether the picker is for several issues with different assignees. */
  mixed?: boolean
  /** Whether to count the choice for the list of frequent assignees. Set to false if the caller does that itself. */
  recordPicks?: boolean
}

/**
 * The remaining props go to `PropertyPicker` first, so the ones written after them win. Without a
 * `trigger`, the current assignee is shown as one.
 */
export function AssigneePickerImpl({
  assigneeType,
  assigneeId,
  mixed,
  recordPicks,
  onUpdate,
  trigger,
  open: givenOpen,
  onOpenChange,
  ...place
}: AssigneePickerProps) {
  const { t } = useT('issues')
  // Takes the caller's `open` and `onOpenChange`; the code below opens and closes through
  // `setOpen` only.
  const [open, setOpen] = usePickerOpen({ open: givenOpen, onOpenChange })
  const [filter, setFilter] = useState('')
  return (
    <PropertyPicker
      {...place}
      open={open}
      onOpenChange={setOpen}
      width="w-56"
      searchable
      searchPlaceholder={t(($) => $.pickers.assignee.search_placeholder)}
      onSearchChange={setFilter}
      trigger={trigger ?? <AssigneeTriggerContent {...{ assigneeType, assigneeId }} />}
    >
      <OfferedAssignees
        {...{ filter, assigneeType, assigneeId, mixed, recordPicks }}
        onPick={(assignment) => {
          // Runs for each pick, including nobody and the current assignee, so the popup closes
          // even if nothing changes.
          onUpdate(assignment)
          setOpen(false)
        }}
      />
    </PropertyPicker>
  )
}

export const AssigneePicker = deferPicker(AssigneePickerImpl)

/** A separate component, so that only open pickers subscribe to the members, agents and squads. */
const OfferedAssignees = (props: Omit<AssigneeOptionsProps, 'choices'>) => (
  <AssigneeOptions {...props} choices={useAssigneeChoices(props.filter)} />
)

/**
 * Shows the avatar and name of the assignee, or the text for nobody. It needs only the name lookup
 * and not the lists of choices, so a closed picker does without those.
 */
function AssigneeTriggerContent({ assigneeType, assigneeId }: CurrentAssignee) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // The same rule as in `AssigneeOptions`: unless both type and id are there, the issue counts as
  // unassigned.
  if (!assigneeType || !assigneeId)
    return (
      <>
        <UserRoundMinus size={14} className="flex-none text-muted-foreground" />
        <span className="truncate text-muted-foreground">{t(($) => $.pickers.assignee.trigger_unassigned)}</span>
      </>
    )
  // The prop is a plain string. The cast does not check it at run time, so an unknown type would
  // be passed on as it is.
  const type = assigneeType as ActorType
  return (
    <>
      <ActorAvatar actorType={type} actorId={assigneeId} size="xs" enableHoverCard showStatusDot profileLink={false} />
      <span className="truncate">{getActorName(type, assigneeId)}</span>
    </>
  )
}

/**
 * Has no `recordPicks`, so the default of `AssigneeOptions` applies and picks made in a menu are
 * counted.
 */
export interface AssigneePickerPanelProps extends CurrentAssignee {
  /** Whether the picker is for several issues with different assignees. */
  mixed?: boolean
  onUpdate: (assignment: Assignment) => void
  /** Called after `onUpdate`, for closing the surrounding menu. */
  onPicked: () => void
}

/** The assignee picker for use inside a menu. */
export function AssigneePickerPanel({ assigneeType, assigneeId, mixed, onUpdate, onPicked }: AssigneePickerPanelProps) {
  const { t } = useT('issues')
  const [filter, setFilter] = useState('')
  return (
    <PickerPanel
      searchable
      autoFocusSearch
      searchPlaceholder={t(($) => $.pickers.assignee.search_placeholder)}
      onSearchChange={setFilter}
    >
      <OfferedAssignees
        {...{ filter, assigneeType, assigneeId, mixed }}
        onPick={(assignment) => {
          // The order matters to callers: the update is reported before the menu is told to close.
          onUpdate(assignment)
          onPicked()
        }}
      />
    </PickerPanel>
  )
}
