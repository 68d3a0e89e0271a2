/*
 * Shows the controls that belong to the chosen wakeup condition and writes their values into the
 * form's draft. A switch on the condition picks either a simple menu or a component of its own for
 * conditions that load data or hold state. The draft stays with the parent: each control reads its
 * field from it and sends back a partial change. Menus work with strings, so stages, checkboxes
 * and unset values are converted on the way in and out.
 */
import type { WakeupDraft } from '@quorvel/core/issue-wakeups/wakeup-draft.ts'
import { WAKEUP_EVENT_TYPES, type WakeupEventType } from '@quorvel/core/issue-wakeups/wakeup-events.ts'
import { useStatusOptions } from '@quorvel/core/issue-statuses/use-status-options.ts'
import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useQuery } from '@tanstack/react-query'
import { ChevronDown, Link } from 'lucide-react'
import { useState } from 'react'
import { IssuePickerModal } from '../../issues/dialogs/pick-issue/issue-picker-modal.tsx'
import { useWakeupText } from '../use-wakeup-text.ts'
import { ActorChoice, AgentChoice, AssigneeChoice } from './actor-choice.tsx'
import { PillMenu } from './pill-menu.tsx'

/**
 * Takes only the fields that change. Fields that depend on each other go into one call, so that
 * the draft never holds a new field kind with the old target.
 */
export type UpdateWakeupDraft = (changes: Partial<WakeupDraft>) => void

interface ParamsProps {
  draft: WakeupDraft
  update: UpdateWakeupDraft
  workspaceId: string
}

interface ConditionParamsProps extends ParamsProps {
  issueId: string
  /** Called with true while a dialog is open above the form. */
  onBusy: (busy: boolean) => void
}

/** The controls of the chosen condition. */
export function ConditionParams(props: ConditionParamsProps) {
  const { t } = useT('issues')
  const { draft, update, workspaceId, issueId, onBusy } = props
  const text = (key: string) => t(($) => $.wakeups.create[key])
  // Turns a map from value to text key into menu options, in the order in which the keys are
  // written. That holds because keys such as '10m' are not plain integers, which JavaScript would
  // move to the front. The cast restores the value type that Object.entries widens to string.
  const options = <Value extends string>(keys: Record<Value, string>) =>
    (Object.entries(keys) as [Value, string][]).map(([value, key]) => ({ value, label: text(key) }))

  // Before a condition is chosen the draft holds null, which reaches the default branch and shows
  // nothing. Conditions that need queries have their own components, so their hooks run only while
  // they are on screen.
  switch (draft.condition) {
    // The custom preset needs a date and time as well. WakeupCreateForm renders that input next to
    // these controls.
    case 'at':
      return (
        <PillMenu
          label={text('cond_at')}
          value={draft.atPreset}
          options={options({ '10m': 'at_10m', '1h': 'at_1h', tomorrow: 'at_tomorrow', custom: 'at_custom' })}
          onChange={(atPreset) => update({ atPreset })}
        />
      )
    case 'recurring':
      return (
        <PillMenu
          label={text('cond_recurring')}
          value={draft.recurrence}
          options={options({ hourly: 'hourly', daily: 'daily', weekdays: 'weekdays' })}
          onChange={(recurrence) => update({ recurrence })}
        />
      )
    case 'reply':
      return (
        <ActorChoice
          workspaceId={workspaceId}
          value={draft.replyActor}
          onChange={(replyActor) => update({ replyActor })}
        />
      )
    case 'field':
      return <FieldParams {...props} />
    // An empty agent id stands for any agent. The list has all agents that are not archived, not
    // just those the user may wake, because this agent is watched rather than woken.
    case 'run_end':
      return (
        <AgentChoice
          workspaceId={workspaceId}
          value={draft.runAgentId}
          onChange={(runAgentId) => update({ runAgentId })}
          placeholder={text('any_agent')}
          allowAny
        />
      )
    case 'children':
      return <StageChoice {...props} />
    case 'pull_request':
      return (
        <PillMenu
          label={text('cond_pr')}
          value={draft.prEvent}
          options={options({ checks_finished: 'pr_checks', merged: 'pr_merged', conflicts: 'pr_conflicts' })}
          onChange={(prEvent) => update({ prEvent })}
        />
      )
    // The issue and the state to wait for are separate draft fields, so changing one keeps the
    // other.
    case 'other_issue':
      return (
        <>
          <OtherIssueChoice
            issueId={issueId}
            value={draft.otherIssue}
            onChange={(otherIssue) => update({ otherIssue })}
            onBusy={onBusy}
          />
          <PillMenu
            label={text('cond_issue')}
            value={draft.otherState}
            options={options({
              done: 'other_done',
              ended: 'other_ended',
              in_review: 'other_in_review',
              blocked: 'other_blocked',
            })}
            onChange={(otherState) => update({ otherState })}
          />
        </>
      )
    case 'custom':
      return <EventsMenu {...props} />
    default:
      return null
  }
}

function EventsMenu({ draft: { events }, update }: ParamsProps) {
  const { t } = useT('issues')
  const { eventName } = useWakeupText()
  // Rebuilds the selection from the full list of types, so its order doesn't depend on the order
  // of clicks and no type appears twice. The clicked type follows isOn and the others keep their
  // state. With types A, B and C and C selected, ticking A gives A, C; unticking C then leaves A.
  const toggle = (event: WakeupEventType, isOn: boolean) =>
    update({ events: WAKEUP_EVENT_TYPES.filter((type) => (type === event ? isOn : events.includes(type))) })
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<PillButton className={events.length > 0 ? 'text-foreground' : undefined} />}>
        {t(($) => $.wakeups.create.events_selected, { count: events.length })}
        <ChevronDown size={12} aria-hidden className="flex-none text-faint-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="max-h-80">
        {WAKEUP_EVENT_TYPES.map((event) => (
          <DropdownMenuCheckboxItem
            key={event}
            checked={events.includes(event)}
            closeOnClick={false}
            onCheckedChange={(isOn) => toggle(event, isOn)}
          >
            {eventName(event)}
          </DropdownMenuCheckboxItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/**
 * Fits anything with an id and a name: labels, properties and the options of a select property.
 * The id is what the draft stores.
 */
const named = ({ id, name }: { id: string; name: string }) => ({ value: id, label: name })

function FieldParams({ draft, update, workspaceId }: ParamsProps) {
  const { t } = useT('issues')
  // The same fieldTarget holds a status key, a label id or a property id, depending on the field.
  // A change of kind therefore clears the target, the value and the assignee together, as a
  // leftover status key would mean nothing as a label id.
  const { field, fieldTarget } = draft
  // Labels, properties and statuses are requested whichever kind is chosen, because the hooks must
  // run in the same order on every render.
  const { data: labels = [] } = useQuery(labelListOptions(workspaceId))
  const { data: properties = [] } = useQuery(propertyListOptions(workspaceId))
  const statuses = useStatusOptions(workspaceId)
  const text = (key: string) => t(($) => $.wakeups.create[key])
  // Builds the menu for the kinds that use fieldTarget. Picking another target also empties
  // fieldValue: a 'true' chosen for a checkbox property would not fit a select property picked
  // after it.
  const target = (key: string, options: readonly { value: string; label: string }[]) => (
    <PillMenu
      label={text(key)}
      placeholder={text(key)}
      value={fieldTarget}
      options={options}
      onChange={(next) => update({ fieldTarget: next, fieldValue: '' })}
    />
  )
  return (
    <>
      <PillMenu
        label={text('field_kind')}
        value={field}
        options={(['status', 'assignee', 'label', 'property'] as const).map((value) => ({
          value,
          label: text(`field_${value}`),
        }))}
        onChange={(next) => update({ field: next, fieldTarget: '', fieldValue: '', assignee: null })}
      />
      {field === 'status' &&
        target(
          'choose_status',
          statuses.map(({ key, label }) => ({ value: key, label })),
        )}
      {field === 'assignee' && (
        <AssigneeChoice
          workspaceId={workspaceId}
          value={draft.assignee}
          onChange={(assignee) => update({ assignee })}
        />
      )}
      {field === 'label' && target('choose_label', labels.map(named))}
      {field === 'property' && (
        <>
          {target('choose_property', properties.map(named))}
          <PropertyValue draft={draft} update={update} workspaceId={workspaceId} />
        </>
      )}
    </>
  )
}

/** The value of the property that the rule waits for. */
function PropertyValue({ draft: { fieldTarget, fieldValue }, update, workspaceId }: ParamsProps) {
  const { t } = useT('issues')
  const { data: properties } = useQuery(propertyListOptions(workspaceId))
  // Finds nothing until a property is chosen and the list has loaded. There is no control to show
  // then, because its kind depends on the property's type.
  const property = properties?.find(({ id }) => id === fieldTarget)
  if (!property) return null
  // The draft keeps the value as a string for every property type, numbers and checkboxes
  // included.
  const common = { value: fieldValue, placeholder: t(($) => $.wakeups.create.value_placeholder) }
  // Checkbox and select properties have a fixed set of values. A multi_select also offers just one
  // value at a time here. Other types leave this undefined and get the input below.
  const choice =
    property.type === 'checkbox'
      ? [
          { value: 'true', label: t(($) => $.wakeups.create.checked) },
          { value: 'false', label: t(($) => $.wakeups.create.unchecked) },
        ]
      : property.type === 'select' || property.type === 'multi_select'
        ? property.config.options.map(named)
        : undefined
  // Tests for an array, not for its length: a select property without options gets an empty menu
  // instead of a text field.
  if (choice)
    return (
      <PillMenu {...common} label={property.name} options={choice} onChange={(next) => update({ fieldValue: next })} />
    )
  // The key gives each property its own input element. Switching from one text property to another
  // thus mounts a new input, and the ref that sets the focus runs again. The step of "any" lets
  // number properties take decimals.
  return (
    <Input
      key={fieldTarget}
      ref={focusOnMount}
      {...common}
      type={property.type === 'number' ? 'number' : 'text'}
      step="any"
      aria-label={property.name}
      className="h-(--button-height-sm) w-32"
      onChange={({ target }) => update({ fieldValue: target.value })}
    />
  )
}

function StageChoice({ draft: { stage }, update, workspaceId, issueId }: ConditionParamsProps) {
  const { t } = useT('issues')
  const { data: children = [] } = useQuery(childIssuesOptions(workspaceId, issueId))
  // Children without a stage are dropped, while a stage of 0 is kept because ?? replaces only null
  // and undefined. Stages 10, 2, none and 2 give 2, 10. The comparison is needed because the
  // default sort compares text and would put 10 before 2.
  const stages = [...new Set(children.flatMap((child) => child.stage ?? []))].toSorted((one, other) => one - other)
  // The draft uses null for all children, but a menu value must be a string, so null becomes 'all'
  // and stage 2 becomes '2'. The change handler reverses both.
  return (
    <PillMenu
      label={t(($) => $.wakeups.create.cond_children)}
      value={stage === null ? 'all' : String(stage)}
      options={[
        { value: 'all', label: t(($) => $.wakeups.create.children_all) },
        ...stages.map((number) => ({
          value: String(number),
          label: t(($) => $.wakeups.create.children_stage, { stage: number }),
        })),
      ]}
      onChange={(next) => update({ stage: next === 'all' ? null : Number(next) })}
    />
  )
}

interface OtherIssueChoiceProps {
  issueId: string
  value: WakeupDraft['otherIssue']
  onChange: (value: WakeupDraft['otherIssue']) => void
  onBusy: (busy: boolean) => void
}

function OtherIssueChoice({ issueId, value, onChange, onBusy }: OtherIssueChoiceProps) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(false)
  // Opening and closing both go through here, so the dialog's state and the busy signal can't
  // drift apart. Setting only the state would let the form around it close while the dialog is
  // open, or leave it marked busy afterwards.
  const change = (next: boolean) => {
    setOpen(next)
    onBusy(next)
  }
  // The current issue is excluded, since the rule is meant to wait for another one. Of the picked
  // issue only the id and the identifier are kept; the pill shows the identifier without loading
  // the issue.
  return (
    <>
      <PillButton className={value ? 'text-foreground' : undefined} onClick={() => change(true)}>
        <Link size={14} aria-hidden className="flex-none" />
        <span className="truncate">{value?.identifier ?? t(($) => $.wakeups.create.choose_issue)}</span>
      </PillButton>
      <IssuePickerModal
        open={open}
        onOpenChange={change}
        title={t(($) => $.wakeups.create.pick_issue_title)}
        description={t(($) => $.wakeups.create.pick_issue_description)}
        excludeIds={[issueId]}
        onSelect={({ id, identifier }) => onChange({ id, identifier })}
      />
    </>
  )
}
