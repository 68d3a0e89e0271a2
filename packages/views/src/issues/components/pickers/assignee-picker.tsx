/*
 * Lets people choose an assignee, either from a popup with its own trigger or from a panel inside
 * a menu. AssigneePicker decides whether the full picker is mounted at once or through
 * DeferredPopup, and AssigneePickerImpl is that full picker. Both it and AssigneePickerPanel keep
 * the search text, get their choices from it and show them with AssigneeOptions. Neither saves
 * anything: a pick goes to `onUpdate`, and then the popup or menu is told to close.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { useState } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { DeferredPopup } from '../../../common/deferred-popup.tsx'
import { AssigneeOptions, type Assignment, type CurrentAssignee } from './assignee-options.tsx'
import { PickerPanel } from './picker-panel.tsx'
import { hasTriggerContent, type PickerProps } from './picker-props.ts'
import { PICKER_TRIGGER_CLASS, PropertyPicker } from './property-picker.tsx'
import { useAssigneeChoices } from './use-assignee-choices.ts'

export interface AssigneePickerProps extends PickerProps<Assignment>, CurrentAssignee {
  /** Several issues with different assignees. */
  mixed?: boolean
  /** False for a caller that records itself whom it assigned. */
  recordPicks?: boolean
}

export function AssigneePicker(props: AssigneePickerProps) {
  const { trigger, triggerRender, tooltip, open, onOpenChange } = props
  // The picker's own trigger reads the names of everybody, which is what waiting would save.
  if (open !== undefined || onOpenChange || !hasTriggerContent(props)) return <AssigneePickerImpl {...props} />
  // From here on DeferredPopup owns the open state. Its `open` and `onOpenChange` come after the
  // spread, so they win over the undefined ones in the props.
  return (
    <DeferredPopup {...{ trigger, triggerRender, tooltip }} triggerClassName={PICKER_TRIGGER_CLASS}>
      {(isOpen, setOpen) => <AssigneePickerImpl {...props} open={isOpen} onOpenChange={setOpen} />}
    </DeferredPopup>
  )
}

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
  // Counts only where the caller passes no `open`; a given value, even false, goes before it.
  const [ownOpen, setOwnOpen] = useState(false)
  const [filter, setFilter] = useState('')
  // Worked out from the search text on every render, so typing narrows the choices without an
  // effect.
  const choices = useAssigneeChoices(filter)
  const setOpen = onOpenChange ?? setOwnOpen
  return (
    <PropertyPicker
      {...place}
      open={givenOpen ?? ownOpen}
      onOpenChange={setOpen}
      width="w-56"
      searchable
      searchPlaceholder={t(($) => $.pickers.assignee.search_placeholder)}
      onSearchChange={setFilter}
      trigger={trigger ?? <AssigneeTriggerContent {...{ assigneeType, assigneeId }} />}
    >
      <AssigneeOptions
        {...{ choices, filter, assigneeType, assigneeId, mixed, recordPicks }}
        onPick={(assignment) => {
          // The caller has the assignment before the popup closes, and one pick always closes it.
          onUpdate(assignment)
          setOpen(false)
        }}
      />
    </PropertyPicker>
  )
}

function AssigneeTriggerContent({ assigneeType, assigneeId }: CurrentAssignee) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // Half an assignee, a type without an id or the reverse, reads as unassigned.
  if (!assigneeType || !assigneeId)
    return <span className="text-muted-foreground">{t(($) => $.pickers.assignee.trigger_unassigned)}</span>
  // Only tells the compiler; nothing is checked when it runs.
  const type = assigneeType as ActorType
  return (
    <>
      <ActorAvatar actorType={type} actorId={assigneeId} size="xs" enableHoverCard showStatusDot profileLink={false} />
      <span className="truncate">{getActorName(type, assigneeId)}</span>
    </>
  )
}

/**
 * There is no open state here, as the menu around the panel has it. `mixed` and `recordPicks`
 * aren't offered, so AssigneeOptions falls back to its own handling of their absence.
 */
export interface AssigneePickerPanelProps extends CurrentAssignee {
  onUpdate: (assignment: Assignment) => void
  /** Comes after `onUpdate`, so that the menu around it can close. */
  onPicked: () => void
}

/** The same choice inside a menu. */
export function AssigneePickerPanel({ assigneeType, assigneeId, onUpdate, onPicked }: AssigneePickerPanelProps) {
  const { t } = useT('issues')
  const [filter, setFilter] = useState('')
  const choices = useAssigneeChoices(filter)
  return (
    <PickerPanel
      searchable
      autoFocusSearch
      searchPlaceholder={t(($) => $.pickers.assignee.search_placeholder)}
      onSearchChange={setFilter}
    >
      <AssigneeOptions
        {...{ choices, filter, assigneeType, assigneeId }}
        onPick={(assignment) => {
          // The order matters: `onPicked` may close the menu and unmount this panel, so the
          // assignment has to be handed over first.
          onUpdate(assignment)
          onPicked()
        }}
      />
    </PickerPanel>
  )
}
