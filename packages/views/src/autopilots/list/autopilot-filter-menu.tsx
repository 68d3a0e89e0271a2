import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { assigneeKey, creatorKey } from '@quorvel/core/autopilots/autopilot-list.ts'
import type { AutopilotFilters } from '@quorvel/core/autopilots/autopilot-view-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { CircleUser, ListPlus, UserPen, Zap, type LucideIcon } from 'lucide-react'
import { actorOption } from '../../actors/actor-with-name.tsx'
import { CollectionFilterMenu } from '../../layout/collection-list/collection-filter-menu.tsx'
import { OUTPUT_MODES, TRIGGER_KINDS, TRIGGER_ICONS, useAutopilotWords } from '../autopilot-display.tsx'

interface AutopilotFilterMenuProps {
  filters: AutopilotFilters
  onToggleFilter: (dimension: keyof AutopilotFilters, value: string) => void
  /** The rows before filtering, from which the options and their counts are determined. */
  allRows: readonly Autopilot[]
}

export function AutopilotFilterMenu({ filters, onToggleFilter, allRows }: AutopilotFilterMenuProps) {
  const { t } = useT('autopilots')
  const words = useAutopilotWords()
  const { getActorName } = useActorName()
  return (
    <CollectionFilterMenu
      filters={filters}
      onToggleFilter={onToggleFilter}
      rows={allRows}
      sections={[
        {
          dimension: 'assignees',
          icon: CircleUser,
          label: t(($) => $.toolbar.section_assignee),
          valuesOf: (row) => [assigneeKey(row)],
          optionOf: (_key, { assignee_type: type, assignee_id: id }) => actorOption(type, id, getActorName(type, id)),
        },
        {
          dimension: 'triggerKinds',
          icon: Zap,
          label: t(($) => $.toolbar.section_trigger),
          valuesOf: ({ trigger_kinds }) => trigger_kinds,
          options: TRIGGER_KINDS.map((kind) => ({
            value: kind,
            label: <IconAndText icon={TRIGGER_ICONS[kind]} text={words.triggerKind(kind)} />,
          })),
          unused: 'hidden',
        },
        {
          dimension: 'modes',
          icon: ListPlus,
          label: t(($) => $.toolbar.section_mode),
          valuesOf: ({ execution_mode }) => [execution_mode],
          options: OUTPUT_MODES.map(({ mode, icon }) => ({
            value: mode,
            label: <IconAndText icon={icon} text={words.executionMode(mode)} />,
          })),
        },
        {
          dimension: 'creators',
          icon: UserPen,
          label: t(($) => $.toolbar.section_creator),
          valuesOf: (row) => [creatorKey(row)],
          optionOf: (_key, { created_by_type: type, created_by_id: id }) =>
            actorOption(type, id, getActorName(type, id)),
        },
      ]}
    />
  )
}

const IconAndText = ({ icon: Icon, text }: { icon: LucideIcon | undefined; text: string }) => (
  <>
    {Icon && <Icon />}
    {text}
  </>
)
