import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent, SquadMemberPreview } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { FieldDescription } from '@quorvel/ui/components/field.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import { UserPlus, X } from 'lucide-react'
import { useId, useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ActorSections, type ActorChoice } from '../../actors/actor-sections.tsx'
import { PropertyPicker } from '../../pickers/property-picker.tsx'
import { formTriggerClass } from '../../pickers/form-trigger-class.ts'

const CHIP_DISPLAY_LIMIT = 3

export interface PickedMember extends SquadMemberPreview {
  name: string
}

interface MemberChoice extends ActorChoice {
  type: PickedMember['member_type']
}

const pickedOf = ({ type, id, name }: MemberChoice): PickedMember => ({ member_type: type, member_id: id, name })

interface AdditionalMembersPickerProps {
  agents: readonly Agent[]
  members: readonly Member[]
  currentUserId: string | null
  /** Id of the squad's leader, who can't be selected as a further member. */
  leaderId: string
  value: readonly PickedMember[]
  onChange: (members: readonly PickedMember[]) => void
}

/** Compares type and id, because an agent and a person can have the same id. */
const isSame = (one: SquadMemberPreview) => (other: SquadMemberPreview) =>
  one.member_type === other.member_type && one.member_id === other.member_id

export function AdditionalMembersPicker({
  agents,
  members,
  currentUserId,
  leaderId,
  value,
  onChange,
}: AdditionalMembersPickerProps) {
  const { t } = useT('modals')
  const labelId = useId()
  const [open, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const offered = agents.filter(({ id }) => id !== leaderId)
  const isOwn = ({ owner_id }: Agent) => currentUserId !== null && owner_id === currentUserId
  const ofAgent = ({ id, name }: Agent): MemberChoice => ({ type: 'agent', id, name })

  const remove = (member: PickedMember) => onChange(value.filter((held) => !isSame(member)(held)))
  const toggle = (member: PickedMember) => {
    if (value.some(isSame(member))) remove(member)
    else onChange([...value, member])
  }
  const hiddenCount = value.length - CHIP_DISPLAY_LIMIT
  return (
    <div className="flex flex-col gap-1.5">
      <span id={labelId} className="text-label">
        {t(($) => $.create_squad.members_label)}{' '}
        <span className="font-normal text-muted-foreground">{t(($) => $.create_squad.members_optional)}</span>
      </span>
      <FieldDescription>{t(($) => $.create_squad.members_hint)}</FieldDescription>
      <PropertyPicker
        open={open}
        onOpenChange={setOpen}
        width="w-(--anchor-width)"
        align="start"
        searchable
        multiple
        searchPlaceholder={t(($) => $.create_squad.picker_search_placeholder)}
        onSearchChange={setSearch}
        nativeButton={false}
        triggerRender={
          // oxlint-disable-next-line jsx-a11y/role-has-required-aria-props -- the picker adds them
          <div role="combobox" aria-labelledby={labelId} className={formTriggerClass} />
        }
        trigger={
          value.length === 0 ? (
            <>
              <UserPlus size={16} className="flex-none text-muted-foreground" />
              <span className="truncate text-muted-foreground">{t(($) => $.create_squad.members_placeholder)}</span>
            </>
          ) : (
            <span className="flex min-w-0 flex-wrap items-center gap-1">
              {value.slice(0, CHIP_DISPLAY_LIMIT).map((member) => (
                <MemberChip
                  key={`${member.member_type}:${member.member_id}`}
                  m={member}
                  onRemove={() => remove(member)}
                />
              ))}
              {hiddenCount > 0 && (
                <span className="rounded-full bg-muted px-2 text-caption text-muted-foreground">
                  {t(($) => $.create_squad.members_more_count, { count: hiddenCount })}
                </span>
              )}
            </span>
          )
        }
      >
        <ActorSections
          sections={[
            { label: t(($) => $.create_squad.group_my_agents), choices: offered.filter(isOwn).map(ofAgent) },
            {
              label: t(($) => $.create_squad.group_workspace_agents),
              choices: offered.filter((agent) => !isOwn(agent)).map(ofAgent),
            },
            {
              label: t(($) => $.create_squad.group_members),
              choices: members.map(({ user_id, name }) => ({ type: 'member', id: user_id, name })),
            },
          ]}
          search={search}
          isSelected={(choice) => value.some(isSame(pickedOf(choice)))}
          onPick={(choice) => toggle(pickedOf(choice))}
        />
      </PropertyPicker>
    </div>
  )
}

interface MemberChipProps {
  m: PickedMember
  onRemove: () => void
}

export function MemberChip({ m: { member_type, member_id, name }, onRemove }: MemberChipProps) {
  const { t } = useT('modals')
  const label = t(($) => $.create_squad.members_remove_aria, { name })
  return (
    <span className="inline-flex items-center gap-1 rounded-full bg-muted py-0.5 pr-0.5 pl-1 text-label font-normal">
      <ActorAvatar actorType={member_type} actorId={member_id} size="xs" profileLink={false} />
      <span className="max-w-28 truncate">{name}</span>
      <TooltipHint label={label}>
        <button
          type="button"
          aria-label={label}
          className="rounded-full p-0.5 text-muted-foreground hover:bg-accent hover:text-foreground"
          // The button is inside the trigger of a popover. Without these handlers, using it would open or close the
          // popover.
          onPointerDown={stopPropagation}
          onMouseDown={stopPropagation}
          onKeyDown={stopPropagation}
          onClick={(event) => {
            event.stopPropagation()
            onRemove()
          }}
        >
          <X size={12} />
        </button>
      </TooltipHint>
    </span>
  )
}
