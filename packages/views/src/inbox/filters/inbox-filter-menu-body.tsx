import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { archivedInboxFacetsOptions } from '@quorvel/core/inbox/cache/archived-inbox.ts'
import { inboxFacetCounts, type InboxFacetCounts } from '@quorvel/core/inbox/filters/inbox-facet-counts.ts'
import { useInboxFilters, useInboxFilterStore } from '@quorvel/core/inbox/filters/inbox-filter-store.ts'
import {
  effectiveInboxFilters,
  EMPTY_INBOX_FILTERS,
  INBOX_DIMENSION_FIELD,
  type InboxDimension,
  type InboxFilters,
  type InboxFilterSupport,
  type InboxListDimension,
  isInboxListDimension,
  ISSUE_DIMENSIONS,
  NOTIFICATION_DIMENSIONS,
} from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { INBOX_TYPE_GROUPS } from '@quorvel/core/inbox/filters/notification-types.ts'
import { actorValue, parseActorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import { FILTER_NONE_VALUE } from '@quorvel/core/issues/filters/dimensions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import {
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { CirclePause, CirclePlay } from 'lucide-react'
import { useMemo, useState, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import type { FilterChip } from '../../issues/filters/chips/chip-span.tsx'
import { FilterOperatorToggle } from '../../issues/filters/menu/filter-operator-toggle.tsx'
import { FilterTriggerValue } from '../../issues/filters/menu/filter-summary.tsx'
import { ActorSubContent } from '../../issues/filters/submenus/actor-sub-content.tsx'
import { LabelSubContent } from '../../issues/filters/submenus/label-sub-content.tsx'
import { ProjectSubContent } from '../../issues/filters/submenus/project-sub-content.tsx'
import { useFilterValueCatalog } from '../../issues/filters/use-filter-value-catalog.tsx'
import { FilterItem } from '../../issues/filters/value-list.tsx'
import { INBOX_TYPE_ICONS } from '../rows/type-icons.ts'
import { INBOX_DIMENSION_ICONS, useInboxFilterChips } from './use-inbox-filter-chips.tsx'
import { AGENT_VALUES, RECEIVED_WINDOWS, useInboxFilterLabels } from './use-inbox-filter-labels.ts'

export interface InboxFilterMenuBodyProps {
  wsId: string
  /** The notifications to count for each filter value. Not used for the archive, where the server provides the counts. */
  items: readonly InboxItem[]
  priorityFilterSupport: InboxFilterSupport
  issueFieldsSupport: InboxFilterSupport
  activeIssueIds: ReadonlySet<string>
  archived: boolean
}

/** The content of the filter menu. Only mounted while the menu is open, because it counts the notifications. */
export default function InboxFilterMenuBody(props: InboxFilterMenuBodyProps) {
  const { wsId, priorityFilterSupport, issueFieldsSupport, archived } = props
  const { t } = useT('inbox')
  const effective = effectiveInboxFilters(useInboxFilters(wsId), {
    priority: archived ? 'supported' : priorityFilterSupport,
    issueFields: issueFieldsSupport,
    archived,
  })
  const counts = useFacetCounts(props, effective)
  const senders = useSenders(props.items, counts, effective)
  const chips = useInboxFilterChips(wsId, effective)
  // The order of the sections is fixed while the menu is open, even if filters are added or removed.
  const [activeKeys] = useState(() => chips.map(({ key }) => key))

  const hasIssueFields = issueFieldsSupport === 'supported'
  const availability: Partial<Record<InboxDimension, boolean>> = {
    type: !archived || hasIssueFields,
    received: !archived || hasIssueFields,
    actor: senders.length > 0,
    priority: archived || priorityFilterSupport === 'supported',
    agent: !archived,
    project: hasIssueFields,
    assignee: hasIssueFields,
    label: hasIssueFields,
    dueDate: hasIssueFields,
  }
  const isAvailable = (dimension: InboxDimension) => availability[dimension] ?? true
  const section = (dimension: InboxDimension) => (
    <DimensionSection
      key={dimension}
      dimension={dimension}
      wsId={wsId}
      filters={effective}
      counts={counts}
      senders={senders}
      chip={chips.find(({ key }) => key === dimension)}
    />
  )
  const groups = [
    { title: t(($) => $.filters.group_notification), dimensions: NOTIFICATION_DIMENSIONS },
    { title: t(($) => $.filters.group_issue), dimensions: ISSUE_DIMENSIONS },
  ].map(({ title, dimensions }) => ({
    title,
    dimensions: dimensions.filter((dimension) => isAvailable(dimension) && !activeKeys.includes(dimension)),
  }))
  const active = [...NOTIFICATION_DIMENSIONS, ...ISSUE_DIMENSIONS].filter((dimension) => activeKeys.includes(dimension))
  return (
    <>
      {active.map(section)}
      {active.length > 0 && <DropdownMenuSeparator />}
      {groups.map(
        ({ title, dimensions }) =>
          dimensions.length > 0 && (
            <DropdownMenuGroup key={title}>
              <DropdownMenuLabel>{title}</DropdownMenuLabel>
              {dimensions.map(section)}
            </DropdownMenuGroup>
          ),
      )}
    </>
  )
}

const noCounts: InboxFacetCounts = inboxFacetCounts([], EMPTY_INBOX_FILTERS)

function useFacetCounts(
  { wsId, items, activeIssueIds, archived }: InboxFilterMenuBodyProps,
  filters: InboxFilters,
): InboxFacetCounts {
  const { data: facets } = useQuery({ ...archivedInboxFacetsOptions(wsId, filters), enabled: archived && wsId !== '' })
  return useMemo(() => {
    if (!archived) return inboxFacetCounts(items, filters, { activeIssueIds })
    if (!facets) return noCounts
    const { unread, ...counted } = facets
    const maps = Object.entries(counted).map(([field, counts]) => [field, new Map(Object.entries(counts))])
    return { ...noCounts, ...Object.fromEntries(maps), unread }
  }, [archived, facets, items, filters, activeIssueIds])
}

/** Returns the senders to list, including the selected ones. */
function useSenders(items: readonly InboxItem[], counts: InboxFacetCounts, { actors: chosen }: InboxFilters): string[] {
  return useMemo(() => {
    const found = items.flatMap(({ actor_type: type, actor_id: id }) => (type && id ? [actorValue({ type, id })] : []))
    return [...new Set([...chosen, ...counts.actors.keys(), ...found])]
  }, [items, counts, chosen])
}

interface DimensionSectionProps {
  dimension: InboxDimension
  wsId: string
  filters: InboxFilters
  counts: InboxFacetCounts
  senders: readonly string[]
  chip: FilterChip | undefined
}

const searchedDimensions: readonly InboxDimension[] = ['project', 'assignee', 'label']

function DimensionSection({ chip, ...section }: DimensionSectionProps) {
  const { dimension, wsId, filters } = section
  const labels = useInboxFilterLabels()
  const setFilterNegated = useInboxFilterStore((state) => state.setFilterNegated)
  const Icon = INBOX_DIMENSION_ICONS[dimension]
  return (
    <DropdownMenuSub hasSearch={searchedDimensions.includes(dimension)}>
      <DropdownMenuSubTrigger>
        <Icon />
        <span className="flex-none">{labels.dimension[dimension]}</span>
        <FilterTriggerValue chip={chip} />
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="w-auto min-w-52">
        {isInboxListDimension(dimension) && (
          <FilterOperatorToggle
            negated={filters.negated.includes(dimension)}
            onNegatedChange={(negated) => setFilterNegated(wsId, dimension, negated)}
          />
        )}
        <DimensionValues {...section} />
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}

interface ValueItemProps {
  checked: boolean
  onToggle: () => void
  icon: ReactNode
  label: string
  count?: number | undefined
}

function ValueItem({ checked, onToggle, icon, label, count = 0 }: ValueItemProps) {
  const { t } = useT('inbox')
  return (
    <FilterItem
      value={{ value: label, label, icon }}
      checked={checked}
      onToggle={onToggle}
      count={count}
      countText={
        <span className="ml-auto pl-3 text-caption text-faint-foreground tabular-nums">
          {t(($) => $.filters.notification_count, { count })}
        </span>
      }
    />
  )
}

function DimensionValues({ dimension, wsId, filters, counts, senders }: Omit<DimensionSectionProps, 'chip'>) {
  const labels = useInboxFilterLabels()
  const { getActorName } = useActorName()
  const catalog = useFilterValueCatalog(false)
  const store = useInboxFilterStore()
  const toggle = (list: InboxListDimension, value: string) => () => store.toggleFilterValue(wsId, list, value)
  switch (dimension) {
    case 'unread':
      return (
        <ValueItem
          checked={filters.unreadOnly}
          onToggle={() => store.toggleUnreadOnly(wsId)}
          icon={<span className="mx-1 size-1.5 flex-none rounded-full bg-brand" />}
          label={labels.unread}
          count={counts.unread}
        />
      )
    case 'type':
      return INBOX_TYPE_GROUPS.map((group) => {
        const Icon = INBOX_TYPE_ICONS[group]
        return (
          <ValueItem
            key={group}
            checked={filters.types.includes(group)}
            onToggle={toggle('type', group)}
            icon={<Icon />}
            label={labels.type[group]}
            count={counts.types.get(group) ?? 0}
          />
        )
      })
    case 'actor':
      return (
        <div className="max-h-72 overflow-y-auto">
          {senders.map((key) => {
            const actor = parseActorValue(key)
            return (
              actor && (
                <ValueItem
                  key={key}
                  checked={filters.actors.includes(key)}
                  onToggle={toggle('actor', key)}
                  icon={<ActorAvatar actorType={actor.type} actorId={actor.id} size="xs" profileLink={false} />}
                  label={getActorName(actor.type, actor.id)}
                  count={counts.actors.get(key) ?? 0}
                />
              )
            )
          })}
        </div>
      )
    case 'received':
      return RECEIVED_WINDOWS.map((time) => (
        <ValueItem
          key={time}
          checked={filters.received === time}
          onToggle={() => store.setReceived(wsId, time)}
          icon={null}
          label={labels.received[time]}
        />
      ))
    case 'status':
    case 'priority':
    case 'dueDate':
      return catalog(dimension).map(({ value, label, icon }) => (
        <ValueItem
          key={value}
          checked={filters[INBOX_DIMENSION_FIELD[dimension]].includes(value)}
          onToggle={toggle(dimension, value)}
          icon={icon}
          label={label}
          count={dimension === 'dueDate' ? undefined : counts[INBOX_DIMENSION_FIELD[dimension]].get(value)}
        />
      ))
    case 'agent':
      return AGENT_VALUES.map((value) => (
        <ValueItem
          key={value}
          checked={filters.agent === value}
          onToggle={() => store.setAgent(wsId, value)}
          icon={value === 'running' ? <CirclePlay /> : <CirclePause />}
          label={labels.agent[value]}
        />
      ))
    case 'project':
      return (
        <ProjectSubContent
          counts={counts.projects}
          noProjectCount={counts.projects.get(FILTER_NONE_VALUE) ?? 0}
          selected={filters.projects.filter((id) => id !== FILTER_NONE_VALUE)}
          includeNoProject={filters.projects.includes(FILTER_NONE_VALUE)}
          onToggle={(id) => toggle('project', id)()}
          onToggleNoProject={toggle('project', FILTER_NONE_VALUE)}
        />
      )
    case 'assignee':
      return (
        <ActorSubContent
          showNoAssignee
          counts={counts.assignees}
          noAssigneeCount={counts.assignees.get(FILTER_NONE_VALUE) ?? 0}
          selected={filters.assignees.flatMap((key) => parseActorValue(key) ?? [])}
          includeNoAssignee={filters.assignees.includes(FILTER_NONE_VALUE)}
          onToggle={(actor) => toggle('assignee', actorValue(actor))()}
          onToggleNoAssignee={toggle('assignee', FILTER_NONE_VALUE)}
        />
      )
    case 'label':
      return (
        <LabelSubContent counts={counts.labels} selected={filters.labels} onToggle={(id) => toggle('label', id)()} />
      )
  }
}
