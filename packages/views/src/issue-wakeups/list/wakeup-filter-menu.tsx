import type { WorkspaceWakeupFilters } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { WorkspaceWakeupPage } from '@quorvel/core/types/wakeup.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioOptions,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { CollectionFilterButton } from '../../layout/collection-list/collection-header-buttons.tsx'

interface FilterSubProps {
  label: string
  value: string
  /** The first item means no filter. */
  items: readonly { value: string; label: string }[]
  onChange: (value: string) => void
}

function FilterSub({ label, value, items, onChange }: FilterSubProps) {
  const chosen = items.slice(1).find((item) => item.value === value)
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>
        {label}
        {chosen && <span className="ml-auto truncate pl-4 text-muted-foreground">{chosen.label}</span>}
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="max-h-80 min-w-44">
        <DropdownMenuRadioOptions value={value} options={items} onChange={onChange} />
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}

interface WakeupFilterMenuProps {
  filters: WorkspaceWakeupFilters
  /** Number of active filters. */
  count: number
  agents: WorkspaceWakeupPage['agents']
  disabled: boolean
  onChange: (changes: Partial<WorkspaceWakeupFilters>) => void
}

export function WakeupFilterMenu({ filters, count, agents, disabled, onChange }: WakeupFilterMenuProps) {
  const { t } = useT('autopilots')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger disabled={disabled} render={<CollectionFilterButton count={count} disabled={disabled} />} />
      <DropdownMenuContent className="min-w-52">
        <FilterSub
          label={t(($) => $.wakeups.source)}
          value={filters.source}
          items={[
            { value: '', label: t(($) => $.wakeups.sources.all) },
            { value: 'member', label: t(($) => $.wakeups.sources.member) },
            { value: 'agent', label: t(($) => $.wakeups.sources.agent) },
            { value: 'system', label: t(($) => $.wakeups.sources.system) },
          ]}
          onChange={(source) => onChange({ source })}
        />
        <FilterSub
          label={t(($) => $.wakeups.trigger)}
          value={filters.kind}
          items={[
            { value: 'all', label: t(($) => $.wakeups.all_triggers) },
            { value: 'event', label: t(($) => $.wakeups.event) },
            { value: 'at', label: t(($) => $.wakeups.at) },
            { value: 'recurring', label: t(($) => $.wakeups.recurring) },
          ]}
          onChange={(kind) => onChange({ kind })}
        />
        <FilterSub
          label={t(($) => $.wakeups.target_agent)}
          value={filters.agent_id}
          items={[
            { value: '', label: t(($) => $.wakeups.all_agents) },
            ...agents.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          onChange={(agent_id) => onChange({ agent_id })}
        />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
