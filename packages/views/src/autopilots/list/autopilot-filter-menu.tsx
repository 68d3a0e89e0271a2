import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { assigneeKey, creatorKey } from '@quorvel/core/autopilots/autopilot-list.ts'
import type { AutopilotFilters } from '@quorvel/core/autopilots/autopilot-view-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { CountBadge, FILTER_ITEM_CLASS, HoverCheck, SubTriggerCount } from '@quorvel/ui/components/filter-menu-item.tsx'
import { CircleUser, ListPlus, UserPen, Zap, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { CollectionFilterButton } from '../../layout/collection-list/collection-header-buttons.tsx'
import { OUTPUT_MODES, TRIGGER_KINDS, TRIGGER_ICONS, useAutopilotWords } from '../autopilot-display.tsx'

export const countActiveFilterDimensions = (filters: AutopilotFilters): number =>
  Object.values(filters).filter(({ length }) => length > 0).length

interface AutopilotFilterMenuProps {
  filters: AutopilotFilters
  onToggleFilter: (dimension: keyof AutopilotFilters, value: string) => void
  /** The rows before filtering, whose values are offered and counted. */
  allRows: readonly Autopilot[]
}

interface FilterOption {
  value: string
  label: ReactNode
}

/** One entry for each actor, in the order in which they first appear. */
function useActorOptions() {
  const { getActorName } = useActorName()
  return (rows: readonly Autopilot[], actorOf: (row: Autopilot) => [key: string, type: ActorType, id: string]) =>
    [...new Map(rows.map((row) => [actorOf(row)[0], actorOf(row)] as const)).values()].map(
      ([value, type, id]): FilterOption => ({
        value,
        label: (
          <>
            <ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} />
            <span className="truncate">{getActorName(type, id)}</span>
          </>
        ),
      }),
    )
}

export function AutopilotFilterMenu({ filters, onToggleFilter, allRows }: AutopilotFilterMenuProps) {
  const { t } = useT('autopilots')
  const words = useAutopilotWords()
  const actorOptions = useActorOptions()
  const sections: {
    dimension: keyof AutopilotFilters
    icon: LucideIcon
    label: string
    options: FilterOption[]
    valuesOf: (row: Autopilot) => readonly string[]
  }[] = [
    {
      dimension: 'assignees',
      icon: CircleUser,
      label: t(($) => $.toolbar.section_assignee),
      options: actorOptions(allRows, (row) => [assigneeKey(row), row.assignee_type, row.assignee_id]),
      valuesOf: (row) => [assigneeKey(row)],
    },
    {
      dimension: 'triggerKinds',
      icon: Zap,
      label: t(($) => $.toolbar.section_trigger),
      options: TRIGGER_KINDS.filter((kind) => allRows.some(({ trigger_kinds }) => trigger_kinds.includes(kind))).map(
        (kind) => ({ value: kind, label: <IconAndText icon={TRIGGER_ICONS[kind]} text={words.triggerKind(kind)} /> }),
      ),
      valuesOf: ({ trigger_kinds }) => trigger_kinds,
    },
    {
      dimension: 'modes',
      icon: ListPlus,
      label: t(($) => $.toolbar.section_mode),
      options: OUTPUT_MODES.map(({ mode, icon }) => ({
        value: mode,
        label: <IconAndText icon={icon} text={words.executionMode(mode)} />,
      })),
      valuesOf: ({ execution_mode }) => [execution_mode],
    },
    {
      dimension: 'creators',
      icon: UserPen,
      label: t(($) => $.toolbar.section_creator),
      options: actorOptions(allRows, (row) => [creatorKey(row), row.created_by_type, row.created_by_id]),
      valuesOf: (row) => [creatorKey(row)],
    },
  ]
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<CollectionFilterButton count={countActiveFilterDimensions(filters)} />} />
      <DropdownMenuContent className="min-w-48">
        {sections.map(({ dimension, icon: Icon, label, options, valuesOf }) => (
          <DropdownMenuSub key={dimension}>
            <DropdownMenuSubTrigger>
              <Icon />
              {label}
              <SubTriggerCount count={filters[dimension].length} />
            </DropdownMenuSubTrigger>
            <DropdownMenuSubContent className="min-w-52">
              {options.map((option) => {
                const checked = filters[dimension].includes(option.value)
                return (
                  <DropdownMenuCheckboxItem
                    key={option.value}
                    checked={checked}
                    className={FILTER_ITEM_CLASS}
                    onCheckedChange={() => onToggleFilter(dimension, option.value)}
                  >
                    <HoverCheck checked={checked} />
                    {option.label}
                    <CountBadge count={allRows.filter((row) => valuesOf(row).includes(option.value)).length} />
                  </DropdownMenuCheckboxItem>
                )
              })}
            </DropdownMenuSubContent>
          </DropdownMenuSub>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

const IconAndText = ({ icon: Icon, text }: { icon: LucideIcon | undefined; text: string }) => (
  <>
    {Icon && <Icon />}
    {text}
  </>
)
