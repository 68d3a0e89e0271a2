import { INBOX_TYPE_GROUPS, type InboxTypeGroup } from '@quorvel/core/inbox/filters/notification-types.ts'
import { DUE_DATE_FILTERS } from '@quorvel/core/issues/filters/dimensions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxDimension, InboxFilters } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { useMemo } from 'react'
import { DUE_DATE_LABEL_KEY } from '../../issues/filters/filter-fields.tsx'

export const RECEIVED_WINDOWS = ['today', 'last_7_days', 'last_30_days'] as const satisfies InboxFilters['received'][]
export const AGENT_VALUES = ['running', 'idle'] as const satisfies InboxFilters['agent'][]

/** Returns the names of the inbox's filters and of their fixed values. */
export function useInboxFilterLabels() {
  const { t } = useT('inbox')
  const { t: ofIssues } = useT('issues')
  return useMemo(() => {
    const dimension: Record<InboxDimension, string> = {
      unread: ofIssues(($) => $.filters.section_read_state),
      type: t(($) => $.filters.type),
      actor: t(($) => $.filters.from),
      received: t(($) => $.filters.received),
      status: ofIssues(($) => $.filters.section_status),
      priority: ofIssues(($) => $.filters.section_priority),
      agent: ofIssues(($) => $.filters.section_agent_status),
      project: ofIssues(($) => $.filters.section_project),
      assignee: ofIssues(($) => $.filters.section_assignee),
      label: ofIssues(($) => $.filters.section_label),
      dueDate: ofIssues(($) => $.filters.section_due_date),
    }
    const typeLabels = INBOX_TYPE_GROUPS.map((group) => [group, t(($) => $.filters[`type_${group}`])])
    const receivedLabels = RECEIVED_WINDOWS.map((time) => [time, t(($) => $.filters[`received_${time}`])])
    return {
      dimension,
      type: Object.fromEntries(typeLabels) as Record<InboxTypeGroup, string>,
      received: Object.fromEntries(receivedLabels) as Record<(typeof RECEIVED_WINDOWS)[number], string>,
      agent: {
        running: ofIssues(($) => $.filters.agent_status_running),
        idle: t(($) => $.filters.agent_idle),
      },
      unread: ofIssues(($) => $.filters.read_state_unread),
      noProject: ofIssues(($) => $.filters.no_project),
      noAssignee: ofIssues(($) => $.filters.no_assignee),
      dueDate: (bucket: string): string => {
        const known = DUE_DATE_FILTERS.find((one) => one === bucket)
        return known ? ofIssues(($) => $.filters[DUE_DATE_LABEL_KEY[known]]) : bucket
      },
    }
  }, [t, ofIssues])
}
