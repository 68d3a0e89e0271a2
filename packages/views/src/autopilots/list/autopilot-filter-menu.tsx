import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { assigneeKey, creatorKey } from '@quorvel/core/autopilots/autopilot-list.ts'
import type { AutopilotFilters } from '@quorvel/core/autopilots/autopilot-view-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { CircleUser, ListPlus, UserPen, Zap, type LucideIcon } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import {
  CollectionFilterMenu,
  type CollectionFilterOption,
  type CollectionFilterSection,
} from '../../layout/collection-list/collection-filter-menu.tsx'
import { OUTPUT_MODES, TRIGGER_KINDS, TRIGGER_ICONS, useAutopilotWords } from '../autopilot-display.tsx'

interface AutopilotFilterMenuProps {
  filters: AutopilotFilters
  onToggleFilter: (dimension: keyof AutopilotFilters, value: string) => void
  /** The rows before filtering, from which the options and their counts are determined. */
  allRows: readonly Autopilot[]
}

/** Returns an option for each actor, in order of first appearance. */
function useActorOptions() {
  const { getActorName } = useActorName()
  return (rows: readonly Autopilot[], actorOf: (row: Autopilot) => [key: string, type: ActorType, id: string]) =>
    [...new Map(rows.map((row) => [actorOf(row)[0], actorOf(row)] as const)).values()].map(
      ([value, type, id]): CollectionFilterOption => ({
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
  const sections = (): (CollectionFilterSection<keyof AutopilotFilters> & {
    valuesOf: (row: Autopilot) => readonly string[]
  })[] => [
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
    <CollectionFilterMenu
      filters={filters}
      onToggleFilter={onToggleFilter}
      sections={() =>
        sections().map(({ valuesOf, ...section }) => {
          const counts = new Map<string, number>()
          for (const value of allRows.flatMap(valuesOf)) counts.set(value, (counts.get(value) ?? 0) + 1)
          return {
            ...section,
            options: section.options.map((option) => ({ ...option, count: counts.get(option.value) ?? 0 })),
          }
        })
      }
    />
  )
}

const IconAndText = ({ icon: Icon, text }: { icon: LucideIcon | undefined; text: string }) => (
  <>
    {Icon && <Icon />}
    {text}
  </>
)
