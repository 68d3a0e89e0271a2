/*
 * Builds the ordered list of sections for the issue filter menu: the negatable dimensions, agent
 * status, read state, dates and the workspace's custom properties. Counts, the baseline and the
 * tooltip for fixed values come from the caller or the hook and flow down as props. The current
 * selection doesn't: the submenu components read it from the view store and change it through the
 * store's toggles, so a toggle reaches the menu by way of the store. The date filter is the
 * exception, because the caller passes its value and its change handler.
 */
import { isValueFixed } from '@quorvel/core/issues/filters/active-filter-count.ts'
import {
  type FilterDimension,
  NEGATABLE_FILTER_DIMENSIONS,
  simpleFieldValues,
} from '@quorvel/core/issues/filters/dimensions.ts'
import type { IssueFilterCounts } from '@quorvel/core/issues/filters/filter-counts.ts'
import { propertyFilterField } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueDateFilter } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { filterableProperties, isActorPropertyType } from '@quorvel/core/properties/property-types.ts'
import { useQuery } from '@tanstack/react-query'
import { Bot, CalendarDays, Mail } from 'lucide-react'
import type { ReactNode } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { PropertyIcon } from '../../../properties/property-icon.tsx'
import { useViewStore, useViewStoreApi } from '../../surface/context/view-store.tsx'
import type { TableFacet } from '../../surface/controller/issue-surface-controller.ts'
import { FILTER_FIELD_ICON, useFilterFieldLabels } from '../filter-fields.tsx'
import { PropertyFilterOptions } from '../property-filter-options.tsx'
import { ActorSubContent } from '../submenus/actor-sub-content.tsx'
import { DateSubContent } from '../submenus/date-sub-content.tsx'
import { LabelSubContent } from '../submenus/label-sub-content.tsx'
import { ProjectStatusSubContent } from '../submenus/project-status-sub-content.tsx'
import { ProjectSubContent } from '../submenus/project-sub-content.tsx'
import { toggleSimpleFilterValue } from '../toggle-simple-filter-value.ts'
import { useFilterValueCatalog } from '../use-filter-value-catalog.tsx'
import { FilterItem, FilterItems } from '../value-list.tsx'
import { FilterOperatorSwitch } from './filter-operator-toggle.tsx'
import type { FilterSectionConfig } from './filter-section.tsx'

/**
 * `dimensions` only decides which sections exist. Their order comes from
 * `NEGATABLE_FILTER_DIMENSIONS`, and a dimension that isn't in that list gets no section even if
 * it is passed here.
 */
interface FilterSectionsInput {
  dimensions: readonly FilterDimension[]
  counts: IssueFilterCounts
  /**
   * With null, no tooltip text is set, and the optional chains in the submenus pass on no fixed
   * values.
   */
  baseline: IssueViewBaseline | null
  /**
   * Null means that no date filter is set. The section is still shown then, because its presence
   * depends on the handler below and not on this value.
   */
  dateFilter: IssueDateFilter | null
  /** If undefined, there is no section for dates. */
  onDateFilterChange?: ((filter: IssueDateFilter | null) => void) | undefined
}

/**
 * The hook builds these once per render and spreads the same object into the submenus, so a new
 * shared prop has to be added both here and there.
 */
interface SubmenuProps {
  counts: IssueFilterCounts
  baseline: IssueViewBaseline | null
  fixedTitle: string | undefined
}

/** The dimensions for which the server provides counts. */
const FACETS: Partial<Record<FilterDimension, TableFacet['kind']>> = {
  status: 'status',
  priority: 'priority',
  assignee: 'assignee',
  creator: 'creator',
  project: 'project',
  label: 'label',
}

/**
 * This is a full `Record`, unlike `FACETS`, so a dimension added to the type doesn't compile until
 * it has an entry here. The entries return elements instead of calling the components as
 * functions: that way each submenu runs its own hooks and store subscriptions when it is rendered,
 * and they don't become part of the hooks of `useFilterSections`.
 */
const submenus: Record<FilterDimension, (props: SubmenuProps) => ReactNode> = {
  status: (props) => <ValueItems {...props} dimension="status" />,
  priority: (props) => <ValueItems {...props} dimension="priority" />,
  assignee: (props) => <AssigneeItems {...props} />,
  creator: (props) => <CreatorItems {...props} />,
  project: (props) => <ProjectItems {...props} />,
  projectStatus: (props) => <ProjectStatusItems {...props} />,
  label: (props) => <LabelItems {...props} />,
  relation: (props) => <ValueItems {...props} dimension="relation" />,
  dueDate: (props) => <ValueItems {...props} dimension="dueDate" />,
}

/**
 * Sets both `hasNames` and `hasSearch` for the sections of dimensions. Custom properties don't
 * consult this list: they always have `hasNames`, but `hasSearch` only if their type is an actor
 * type.
 */
const searchedDimensions: readonly FilterDimension[] = ['assignee', 'creator', 'project', 'label']

/** Returns the sections of the filter menu in order. */
export function useFilterSections({
  dimensions,
  counts,
  baseline,
  dateFilter,
  onDateFilterChange,
}: FilterSectionsInput): FilterSectionConfig[] {
  const { t } = useT('issues')
  const labels = useFilterFieldLabels()
  // Until the properties have loaded, the list is empty and the other sections are returned
  // without waiting. The property sections come last, so their arrival doesn't move the ones
  // above.
  const { data: properties = [] } = useQuery(propertyListOptions(useWorkspaceId()))
  // The tooltip text is present whenever there is a baseline, even for values that the baseline
  // doesn't fix. Whoever draws a row must therefore check that the row is fixed before showing it,
  // as `ValueItems` does.
  const props = { counts, baseline, fixedTitle: baseline ? t(($) => $.filters.in_view) : undefined }
  const agentStatus = t(($) => $.filters.section_agent_status)
  const readState = t(($) => $.filters.section_read_state)

  // The position in this array is the position in the menu. The sections for agent status and read
  // state are always there, whatever `dimensions` contains, and each of them supplies a
  // `searchText` that joins its own name with those of its values, so that a search for a value
  // can lead to the section.
  return [
    ...NEGATABLE_FILTER_DIMENSIONS.filter((dimension) => dimensions.includes(dimension)).map((dimension) => {
      const Icon = FILTER_FIELD_ICON[dimension]
      // Undefined for `projectStatus`, `relation` and `dueDate`. Spreading the undefined result
      // below adds nothing, so these sections have no `facet` key at all instead of one that is
      // set to undefined.
      const kind = FACETS[dimension]
      const hasSearch = searchedDimensions.includes(dimension)
      return {
        key: dimension,
        dimension,
        label: labels[dimension],
        icon: <Icon />,
        ...(kind && { facet: { kind } }),
        hasNames: hasSearch,
        hasSearch,
        content: (
          <>
            <FilterOperatorSwitch dimension={dimension} />
            {submenus[dimension](props)}
          </>
        ),
      }
    }),
    {
      key: 'agentRunning',
      label: agentStatus,
      searchText: [agentStatus, t(($) => $.filters.agent_status_running), t(($) => $.filters.agent_status_idle)].join(
        ' ',
      ),
      icon: <Bot />,
      content: <AgentStatusItems {...props} />,
    },
    {
      key: 'unread',
      label: readState,
      searchText: [readState, t(($) => $.filters.read_state_unread)].join(' '),
      icon: <Mail />,
      content: <UnreadItem />,
    },
    ...(onDateFilterChange
      ? [
          {
            key: 'date',
            label: t(($) => $.filters.section_date),
            icon: <CalendarDays />,
            content: <DateSubContent value={dateFilter} onChange={onDateFilterChange} />,
          },
        ]
      : []),
    ...filterableProperties(properties).map((property) => ({
      key: propertyFilterField(property.id),
      label: property.name,
      icon: <PropertyIcon property={property} className="size-4" />,
      facet: { kind: 'property' as const, property_id: property.id },
      hasNames: true,
      hasSearch: isActorPropertyType(property.type),
      content: <PropertyItems {...props} property={property} />,
    })),
  ]
}

/** The submenu of a field with few values, such as the priority. It lists all of them, without a search. */
function ValueItems({ dimension, counts, baseline, fixedTitle }: SubmenuProps & { dimension: FilterDimension }) {
  const { t } = useT('issues')
  // The store itself is needed in addition to the subscription below: the click handler calls
  // `getState()` at the time of the click, so it toggles against the current state and not against
  // the one from the last render.
  const store = useViewStoreApi()
  // `useShallow` compares the arrays element by element. A new array with the same values then
  // counts as unchanged and doesn't cause another render.
  const selected = useViewStore(useShallow((state) => simpleFieldValues(state, dimension)))
  // The first call is the hook, and the second applies the function it returns to this dimension.
  // The hook itself is called unconditionally and outside the loop over the options, as React
  // requires.
  return useFilterValueCatalog(false)(dimension).map((option) => {
    const { value } = option
    // A value that belongs to the baseline stays visible but can't be toggled, and only such a row
    // gets the tooltip.
    const isFixed = isValueFixed(baseline, dimension, value)
    // The other dimensions drawn by this component, `relation` and `dueDate`, have no counts, so
    // their rows get undefined. A status or priority that is missing from its map gives undefined
    // too, not 0.
    const count = dimension === 'status' || dimension === 'priority' ? counts[dimension].get(value) : undefined
    return (
      <FilterItem
        key={value}
        value={option}
        checked={selected.includes(value)}
        disabled={isFixed}
        title={isFixed ? fixedTitle : undefined}
        count={count}
        countText={
          dimension === 'status' ? (
            <span className="ml-auto pl-3 text-caption text-faint-foreground tabular-nums">
              {t(($) => $.filters.issue_count, { count })}
            </span>
          ) : undefined
        }
        onToggle={() => toggleSimpleFilterValue(store.getState(), dimension, value)}
      />
    )
  })
}

/**
 * The store keeps "no assignee" as a flag apart from the list of actors, and the counts and the
 * baseline do the same. All three pairs are passed on separately, and `ActorSubContent` merges
 * them into one list of rows.
 */
function AssigneeItems({ counts, baseline, fixedTitle }: SubmenuProps) {
  const selected = useViewStore((state) => state.assigneeFilters)
  const toggle = useViewStore((state) => state.toggleAssigneeFilter)
  const includeNoAssignee = useViewStore((state) => state.includeNoAssignee)
  const toggleNoAssignee = useViewStore((state) => state.toggleNoAssignee)
  return (
    <ActorSubContent
      counts={counts.assignee}
      selected={selected}
      onToggle={toggle}
      showNoAssignee
      includeNoAssignee={includeNoAssignee}
      onToggleNoAssignee={toggleNoAssignee}
      noAssigneeCount={counts.noAssignee}
      fixedKeys={baseline?.assignee}
      noAssigneeFixed={baseline?.includeNoAssignee}
      fixedTitle={fixedTitle}
    />
  )
}

/**
 * Uses the same component as the assignee but leaves out `showNoAssignee`, which defaults to
 * false, so there is no row for a missing creator. Squads are switched off explicitly because they
 * are shown by default.
 */
function CreatorItems({ counts, baseline, fixedTitle }: SubmenuProps) {
  const selected = useViewStore((state) => state.creatorFilters)
  const toggle = useViewStore((state) => state.toggleCreatorFilter)
  return (
    <ActorSubContent
      counts={counts.creator}
      selected={selected}
      onToggle={toggle}
      showSquads={false}
      fixedKeys={baseline?.creator}
      fixedTitle={fixedTitle}
    />
  )
}

/**
 * As with assignees, "no project" is a separate flag with its own toggle, count and fixed state,
 * next to the list of chosen projects.
 */
function ProjectItems({ counts, baseline, fixedTitle }: SubmenuProps) {
  const selected = useViewStore((state) => state.projectFilters)
  const toggle = useViewStore((state) => state.toggleProjectFilter)
  const includeNoProject = useViewStore((state) => state.includeNoProject)
  const toggleNoProject = useViewStore((state) => state.toggleNoProject)
  return (
    <ProjectSubContent
      counts={counts.project}
      selected={selected}
      onToggle={toggle}
      includeNoProject={includeNoProject}
      onToggleNoProject={toggleNoProject}
      noProjectCount={counts.noProject}
      fixedIds={baseline?.project}
      noProjectFixed={baseline?.includeNoProject}
      fixedTitle={fixedTitle}
    />
  )
}

/**
 * Doesn't pass on `counts`, which matches the missing entry for `projectStatus` in `FACETS`.
 */
function ProjectStatusItems({ baseline, fixedTitle }: SubmenuProps) {
  const selected = useViewStore((state) => state.projectStatusFilters)
  const toggle = useViewStore((state) => state.toggleProjectStatusFilter)
  return (
    <ProjectStatusSubContent
      selected={selected}
      onToggle={toggle}
      fixedStatuses={baseline?.projectStatus}
      fixedTitle={fixedTitle}
    />
  )
}

/**
 * Labels have no counterpart to "no assignee" or "no project" here, so the ids of the chosen
 * labels are the whole selection.
 */
function LabelItems({ counts, baseline, fixedTitle }: SubmenuProps) {
  const selected = useViewStore((state) => state.labelFilters)
  const toggle = useViewStore((state) => state.toggleLabelFilter)
  return (
    <LabelSubContent
      counts={counts.label}
      selected={selected}
      onToggle={toggle}
      fixedIds={baseline?.label}
      fixedTitle={fixedTitle}
    />
  )
}

/**
 * Translates between two independent booleans in the store and the set of strings that the list
 * works with. Both can be on at once: the set then holds "running" and "idle", and a click on one
 * row flips only its own flag.
 */
function AgentStatusItems({ baseline, fixedTitle }: SubmenuProps) {
  const { t } = useT('issues')
  const isRunning = useViewStore((state) => state.agentRunningFilter)
  const isIdle = useViewStore((state) => state.agentIdleFilter)
  const toggleRunning = useViewStore((state) => state.toggleAgentRunningFilter)
  const toggleIdle = useViewStore((state) => state.toggleAgentIdleFilter)
  // One flag in the baseline locks both rows. If only "running" were locked, "idle" could still be
  // switched in a view that is defined by running agents.
  const isFixed = baseline?.agentRunning ?? false
  return (
    <FilterItems
      values={[
        { value: 'running', label: t(($) => $.filters.agent_status_running) },
        { value: 'idle', label: t(($) => $.filters.agent_status_idle) },
      ]}
      selected={new Set([...(isRunning ? ['running'] : []), ...(isIdle ? ['idle'] : [])])}
      fixed={isFixed ? new Set(['running', 'idle']) : undefined}
      fixedTitle={fixedTitle}
      onToggle={(value) => (value === 'running' ? toggleRunning() : toggleIdle())}
    />
  )
}

/**
 * Takes no baseline, so this row is never disabled and has no tooltip. It shows no count either.
 */
function UnreadItem() {
  const { t } = useT('issues')
  const isOn = useViewStore((state) => state.unreadFilter)
  const toggle = useViewStore((state) => state.toggleUnreadFilter)
  const value = { value: 'unread', label: t(($) => $.filters.read_state_unread) }
  return <FilterItem value={value} checked={isOn} onToggle={toggle} />
}

/**
 * One shared array for all properties without a filter. An inline `[]` would be a new object on
 * each render and so look like a changed prop. The element type `never` lets it stand in for a
 * list of any member type.
 */
const noMembers: never[] = []

/**
 * Binds the controls of one property to the store. The store's actions take the property's id as
 * their first argument, while `PropertyFilterOptions` reports only members, so the handlers below
 * add the id.
 */
function PropertyItems({
  property,
  counts,
  baseline,
  fixedTitle,
}: SubmenuProps & Pick<Parameters<typeof PropertyFilterOptions>[0], 'property'>) {
  const { id } = property
  // A property that was never filtered has no entry. The selector returns undefined for it, and
  // the fallback is applied afterwards, outside the selector.
  const selected = useViewStore((state) => state.propertyFilters[id]) ?? noMembers
  const toggle = useViewStore((state) => state.togglePropertyFilter)
  // Needed besides the toggle because a typed filter swaps its value and operator in one step.
  // Doing that with toggles would take two changes, with a state in between that nobody chose.
  const setValues = useViewStore((state) => state.setPropertyFilterValues)
  return (
    <PropertyFilterOptions
      property={property}
      counts={counts.property.get(id)}
      selected={selected}
      onToggle={(member) => toggle(id, member)}
      onSetValues={(members) => setValues(id, members)}
      fixedIds={baseline?.property.get(id)}
      fixedTitle={fixedTitle}
    />
  )
}
