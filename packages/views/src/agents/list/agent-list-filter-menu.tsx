import { accessScopeOf, type AgentListRow } from '@quorvel/core/agents/agent-rows.ts'
import type { AgentListFilters } from '@quorvel/core/agents/agents-view-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { CircleUser, Cpu, KeyRound, Monitor, Signal } from 'lucide-react'
import { memo } from 'react'
import { ActorWithName } from '../../actors/actor-with-name.tsx'
import { CollectionFilterMenu } from '../../layout/collection-list/collection-filter-menu.tsx'
import { ProviderLogo } from '../../runtimes/components/provider-logo.tsx'
import { ACCESS_ICONS } from '../access-icons.ts'
import { availabilityConfig } from '../components/presence-display.ts'
import { accessLabel } from './agent-cells.tsx'

const AVAILABILITY_VALUES = ['online', 'unstable', 'offline'] as const
const ACCESS_SCOPES = ['workspace', 'specific-people', 'owner-only'] as const

interface AgentListFilterMenuProps {
  filters: AgentListFilters
  onToggleFilter: (dimension: keyof AgentListFilters, value: string) => void
  /** All agents in the selected scope, before the search and filters are applied. */
  allRows: readonly AgentListRow[]
}

/** Groups rows by a value, in the order in which the values first appear. Rows without one are left out. */
function groupRows(rows: readonly AgentListRow[], valueOf: (row: AgentListRow) => string | null | undefined) {
  const groups = new Map<string, { first: AgentListRow; count: number }>()
  for (const row of rows) {
    const value = valueOf(row)
    if (!value) continue
    const group = groups.get(value)
    if (group) group.count += 1
    else groups.set(value, { first: row, count: 1 })
  }
  return groups
}

/** Memoised, because the page rerenders on each key press in the search field. */
export const AgentListFilterMenu = memo(function AgentListFilterMenu({
  filters,
  onToggleFilter,
  allRows,
}: AgentListFilterMenuProps) {
  const { t } = useT('agents')
  return (
    <CollectionFilterMenu
      filters={filters}
      onToggleFilter={onToggleFilter}
      sections={() => {
        const availability = groupRows(allRows, ({ presence }) => presence?.availability)
        const access = groupRows(allRows, ({ agent }) => accessScopeOf(agent))
        const runtimes = groupRows(allRows, ({ runtime }) => runtime?.id)
        const owners = groupRows(allRows, ({ agent }) => agent.owner_id)
        const models = groupRows(allRows, ({ agent }) => agent.model)
        return [
          {
            dimension: 'availability',
            icon: Signal,
            label: t(($) => $.toolbar.section_availability),
            options: AVAILABILITY_VALUES.map((value) => ({
              value,
              count: availability.get(value)?.count ?? 0,
              label: (
                <>
                  <span className={cn('size-1.5 flex-none rounded-full', availabilityConfig[value].dotClass)} />
                  {t(($) => $.availability[value])}
                </>
              ),
            })),
          },
          {
            dimension: 'access',
            icon: KeyRound,
            label: t(($) => $.toolbar.section_access),
            options: ACCESS_SCOPES.map((value) => {
              const Icon = ACCESS_ICONS[value]
              return {
                value,
                count: access.get(value)?.count ?? 0,
                label: (
                  <>
                    <Icon />
                    {accessLabel(value, t)}
                  </>
                ),
              }
            }),
          },
          {
            dimension: 'runtimes',
            icon: Monitor,
            label: t(($) => $.toolbar.section_runtime),
            options: Array.from(runtimes, ([value, { first, count }]) => ({
              value,
              count,
              label: first.runtime && (
                <>
                  <ProviderLogo provider={first.runtime.provider} className="size-4 flex-none" />
                  <span className="truncate">{runtimeDisplayLabel(first.runtime)}</span>
                </>
              ),
            })),
          },
          {
            dimension: 'owners',
            icon: CircleUser,
            label: t(($) => $.toolbar.section_owner),
            options: Array.from(owners, ([value, { first, count }]) => ({
              value,
              count,
              label: <ActorWithName type="member" id={value} name={first.owner?.name} />,
            })),
          },
          ...(models.size > 0
            ? [
                {
                  dimension: 'models' as const,
                  icon: Cpu,
                  label: t(($) => $.toolbar.section_model),
                  options: Array.from(models, ([value, { count }]) => ({
                    value,
                    count,
                    label: <span className="truncate">{value}</span>,
                  })),
                },
              ]
            : []),
        ]
      }}
    />
  )
})
