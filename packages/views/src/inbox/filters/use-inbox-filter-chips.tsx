import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useInboxFilterStore } from '@quorvel/core/inbox/filters/inbox-filter-store.ts'
import {
  activeInboxFilterKeys,
  type InboxDimension,
  type InboxFilters,
} from '@quorvel/core/inbox/filters/inbox-filters.ts'
import type { InboxTypeGroup } from '@quorvel/core/inbox/filters/notification-types.ts'
import { useStatusOptions } from '@quorvel/core/issue-statuses/use-status-options.ts'
import { parseActorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import { FILTER_NONE_VALUE } from '@quorvel/core/issues/filters/dimensions.ts'
import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { useQuery } from '@tanstack/react-query'
import { Bot, CalendarArrowDown, Mail, Shapes, UserRoundPen, type LucideIcon } from 'lucide-react'
import type { FilterChip } from '../../issues/filters/chips/chip-span.tsx'
import { summarize } from '../../issues/filters/chips/summarize.ts'
import { FILTER_FIELD_ICON } from '../../issues/filters/filter-fields.tsx'
import { priorityLabel } from '../../issues/value-labels.ts'
import { useInboxFilterLabels } from './use-inbox-filter-labels.ts'

const { status, priority, project, assignee, label, dueDate } = FILTER_FIELD_ICON
export const INBOX_DIMENSION_ICONS: Record<InboxDimension, LucideIcon> = {
  unread: Mail,
  type: Shapes,
  actor: UserRoundPen,
  received: CalendarArrowDown,
  agent: Bot,
  status,
  priority,
  project,
  assignee,
  label,
  dueDate,
}

/** Returns a chip for each active filter. */
export function useInboxFilterChips(ws: string, filters: InboxFilters): FilterChip[] {
  const { t: ofIssues } = useT('issues')
  const labels = useInboxFilterLabels()
  const { getActorName } = useActorName()
  const keys = activeInboxFilterKeys(filters)
  const statuses = useStatusOptions(ws, filters.statuses)
  const { data: projects } = useQuery({
    ...projectListOptions(ws),
    enabled: ws !== '' && keys.includes('project'),
    select: (list) => list.projects,
  })
  const { data: workspaceLabels } = useQuery({
    ...labelListOptions(ws),
    enabled: ws !== '' && keys.includes('label'),
    select: (list) => list.labels,
  })
  const clearFilter = useInboxFilterStore((state) => state.clearFilter)

  const nameOfActor = (key: string) => {
    const actor = parseActorValue(key)
    return actor ? getActorName(actor.type, actor.id) : undefined
  }
  const valueNames: Record<InboxDimension, () => (string | undefined)[]> = {
    unread: () => [labels.unread],
    type: () => filters.types.map((group) => labels.type[group as InboxTypeGroup]),
    actor: () => filters.actors.map(nameOfActor),
    received: () => [filters.received ? labels.received[filters.received] : undefined],
    status: () => filters.statuses.map((key) => statuses.find((option) => option.key === key)?.label ?? key),
    priority: () => filters.priorities.map((key) => priorityLabel(key, ofIssues)),
    agent: () => [filters.agent ? labels.agent[filters.agent] : undefined],
    project: () =>
      filters.projects.map((id) =>
        id === FILTER_NONE_VALUE ? labels.noProject : projects?.find((one) => one.id === id)?.title,
      ),
    assignee: () => filters.assignees.map((key) => (key === FILTER_NONE_VALUE ? labels.noAssignee : nameOfActor(key))),
    label: () => filters.labels.map((id) => workspaceLabels?.find((one) => one.id === id)?.name),
    dueDate: () => filters.dueDates.map(labels.dueDate),
  }
  return keys.map((key) => {
    const list = key === 'project' ? projects : workspaceLabels
    const Icon = INBOX_DIMENSION_ICONS[key]
    return {
      key,
      icon: <Icon size={14} />,
      label: labels.dimension[key],
      value: summarize(valueNames[key](), list && ofIssues(($) => $.filters.value_gone)),
      negated: filters.negated.includes(key),
      onRemove: () => clearFilter(ws, key),
    }
  })
}
