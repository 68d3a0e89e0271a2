import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { UseTResult } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { TableExportLookups } from '../../surface/views/surface-view-props.ts'
import type { SystemColumnKey } from '../columns/system-columns.ts'
import { propertyDisplayValue } from './property-display-value.ts'

export interface ExportFacts extends TableExportLookups {
  t: UseTResult['t']
  statusLabel: (status: string) => string
  nameOf: (actorType: string, id: string) => string
  pullRequests: Readonly<Record<string, readonly Pick<PullRequest, 'html_url'>[]>>
  propertyById: ReadonlyMap<string, Property>
}

const SEPARATOR = ', '

const systemValues: Record<SystemColumnKey, (issue: Issue, facts: ExportFacts) => string | null | undefined> = {
  title: ({ title }) => title,
  identifier: ({ identifier }) => identifier,
  status: ({ status }, { statusLabel }) => statusLabel(status),
  priority: ({ priority }, { t }) => t(($) => $.priority[priority]),
  assignee: ({ assignee_type: type, assignee_id: id }, { nameOf }) => type && id && nameOf(type, id),
  labels: ({ labels = [] }) => labels.map(({ name }) => name).join(SEPARATOR),
  project: ({ project_id: id }, { projectMap }) => id && projectMap.get(id)?.title,
  start_date: ({ start_date: day }) => day,
  due_date: ({ due_date: day }) => day,
  created_at: ({ created_at: time }) => time,
  updated_at: ({ updated_at: time }) => time,
  child_progress({ id }, { childProgressMap }) {
    const progress = childProgressMap.get(id)
    return progress && `${progress.done}/${progress.total}`
  },
  pull_requests: ({ id }, { pullRequests }) =>
    pullRequests[id]?.map(({ html_url: address }) => address).join(SEPARATOR),
  creator: ({ creator_type: type, creator_id: id }, { nameOf }) => type && id && nameOf(type, id),
}

/** Returns an issue's value for a column as text. */
export function exportedValue(key: string, issue: Issue, facts: ExportFacts): string {
  const propertyId = propertyIdFromViewKey(key)
  if (propertyId === null)
    return (Object.hasOwn(systemValues, key) && systemValues[key as SystemColumnKey](issue, facts)) || ''
  const property = facts.propertyById.get(propertyId)
  return property ? propertyDisplayValue(property, issue.properties?.[propertyId], facts.nameOf) : ''
}
