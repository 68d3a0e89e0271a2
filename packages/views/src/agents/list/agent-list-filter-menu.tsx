/*
 * Describes the filters of the agent list as data and leaves the rendering to
 * `CollectionFilterMenu`. Each section names a dimension of the filters, reads the values that a
 * row has in it, and supplies the options. Availability and access have a fixed set of options,
 * while those for runtimes, owners and models are described per value found in the rows. The
 * chosen values are kept by the parent: they come in as `filters`, and a click is reported through
 * `onToggleFilter`.
 */
import { accessScopeOf, type AgentListRow } from '@quorvel/core/agents/agent-rows.ts'
import type { AgentListFilters } from '@quorvel/core/agents/agents-view-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { runtimeDisplayLabel } from '@quorvel/core/runtimes/runtime-labels.ts'
import { CircleUser, Cpu, KeyRound, Monitor, Signal } from 'lucide-react'
import { memo } from 'react'
import { actorOption } from '../../actors/actor-with-name.tsx'
import { CollectionFilterMenu } from '../../layout/collection-list/collection-filter-menu.tsx'
import { ProviderLogo } from '../../runtimes/components/provider-logo.tsx'
import { ACCESS_ICONS } from '../access-icons.ts'
import { availabilityConfig } from '../components/presence-display.ts'
import { accessLabel } from './agent-cells.tsx'

/**
 * The options are listed in this order. Each value is also a key of `availabilityConfig` and of
 * the translations, so a new one needs an entry in both.
 */
const AVAILABILITY_VALUES = ['online', 'unstable', 'offline'] as const
/**
 * These have to match what `accessScopeOf` returns, because that is the value a row reports for
 * this dimension.
 */
const ACCESS_SCOPES = ['workspace', 'specific-people', 'owner-only'] as const

interface AgentListFilterMenuProps {
  filters: AgentListFilters
  /**
   * Has to keep its identity between renders, as do the other props. A function created anew on
   * each render would make `memo` see a change every time.
   */
  onToggleFilter: (dimension: keyof AgentListFilters, value: string) => void
  /** All agents in the selected scope, before the search and filters are applied. */
  allRows: readonly AgentListRow[]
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
      rows={allRows}
      sections={[
        {
          dimension: 'availability',
          icon: Signal,
          label: t(($) => $.toolbar.section_availability),
          // An agent without presence gives a list with only undefined in it, which equals none of
          // the options.
          valuesOf: ({ presence }) => [presence?.availability],
          options: AVAILABILITY_VALUES.map((value) => ({
            value,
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
          valuesOf: ({ agent }) => [accessScopeOf(agent)],
          options: ACCESS_SCOPES.map((value) => {
            // Needs a capital letter, because JSX takes a lower-case tag for an HTML element.
            const Icon = ACCESS_ICONS[value]
            const label = (
              <>
                <Icon />
                {accessLabel(value, t)}
              </>
            )
            return { value, label }
          }),
        },
        {
          dimension: 'runtimes',
          icon: Monitor,
          label: t(($) => $.toolbar.section_runtime),
          // Uses the ID instead of the label, so that two runtimes with the same label remain
          // separate options.
          valuesOf: ({ runtime }) => [runtime?.id],
          // The row carries the details of its runtime, so the label needs no separate list of
          // runtimes.
          optionOf: (_id, { runtime }) => ({
            label: runtime && (
              <>
                <ProviderLogo provider={runtime.provider} className="size-4 flex-none" />
                <span className="truncate">{runtimeDisplayLabel(runtime)}</span>
              </>
            ),
          }),
        },
        {
          dimension: 'owners',
          icon: CircleUser,
          label: t(($) => $.toolbar.section_owner),
          valuesOf: ({ agent }) => [agent.owner_id],
          // The owner's details can be missing although the ID is known, so the name may be
          // undefined.
          optionOf: (id, { owner }) => actorOption('member', id, owner?.name),
        },
        ...(allRows.some(({ agent }) => agent.model)
          ? [
              {
                dimension: 'models' as const,
                icon: Cpu,
                label: t(($) => $.toolbar.section_model),
                // This section only exists if at least one agent has a model. The condition looks
                // at all rows and not at the filtered ones, so the section doesn't disappear when
                // another filter is chosen.
                valuesOf: ({ agent }: AgentListRow) => [agent.model],
                // The model's name serves as both the value and the label, so the row isn't needed
                // here.
                optionOf: (model: string) => ({ label: <span className="truncate">{model}</span> }),
              },
            ]
          : []),
      ]}
    />
  )
})
