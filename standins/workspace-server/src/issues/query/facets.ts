/*
 * Counts how many entries of an issue list fall on each value of a field, for the filter menus.
 * countFacet compiles the list's query without the filter of the counted field, chooses the SQL
 * for the key and the join, and groups by it.
 */
import type {
  IssueTableFacetKind,
  IssueTableFacets,
  IssueTableFacetsRequest,
  IssueTableQuery,
} from '@quorvel/core/types/issue-table.ts'
import type { Viewpoint } from './dimensions.ts'
import { compile } from './filters.ts'
import { pathOf } from './property.ts'

export type FacetRequest = IssueTableFacetsRequest['facets'][number]

/** A facet ignores the filter of its own field, so that the menu also shows the other values. */
const ownFilter: Partial<Record<IssueTableFacetKind, string>> = {
  status: 'statuses',
  priority: 'priorities',
  assignee: 'assignees',
  creator: 'creators',
  project: 'project_ids',
  label: 'label_ids',
}

/**
 * The key under which issues without a value are counted.
 */
const nothing = '__none__'

export function countFacet(
  from: Viewpoint,
  query: IssueTableQuery,
  { kind, property_id }: FacetRequest,
): IssueTableFacets['facets'][number] {
  const { issue, call } = from
  // The kind working_agents has no filter of its own here, so nothing is left out for it.
  const without = property_id ? `property:${property_id}` : ownFilter[kind]
  const where = compile(query, from, without ? { without } : {})
  const path = pathOf(property_id ?? '')
  // Joins decide what is counted. An issue with two labels counts once for each, and one without
  // labels doesn't appear. The left join keeps issues without the property under the key for no
  // value, and a list with two entries gives two rows. SQLite's json_each returns booleans as 1
  // and 0, so their type is used to get true and false.
  const keys: Record<IssueTableFacetKind, { by: string; join?: string; columns?: string }> = {
    status: { by: `${issue}.status` },
    priority: { by: `${issue}.priority` },
    assignee: {
      by: `coalesce(${issue}.assignee_type || ':' || ${issue}.assignee_id, '${nothing}')`,
      columns: `${issue}.assignee_type, ${issue}.assignee_id`,
    },
    creator: {
      by: `${issue}.creator_type || ':' || ${issue}.creator_id`,
      columns: `${issue}.creator_type, ${issue}.creator_id`,
    },
    project: { by: `coalesce(${issue}.project_id, '${nothing}')`, columns: `${issue}.project_id` },
    label: { by: 'label_id', join: `JOIN issue_labels ON issue_id = ${issue}.id` },
    property: {
      by: `CASE WHEN held.type IN ('true', 'false') THEN held.type ELSE coalesce(CAST(held.value AS TEXT), '${nothing}') END`,
      join: `LEFT JOIN json_each(${issue}.properties, ?) held`,
    },
    working_agents: {
      by: 'tasks.agent_id',
      join: `JOIN tasks ON tasks.issue_id = ${issue}.id AND tasks.status = 'running'`,
    },
  }
  // Groups by the plain columns instead of `by`, because only those have an index.
  const { by, join = '', columns = by } = keys[kind]
  // The path comes first in the parameters, because the join stands before WHERE in the SQL.
  const values = call.store.db.all<{ key: string; count: number }>(
    `SELECT ${by} AS key, count(*) AS count FROM issues ${issue} ${join} WHERE ${where.sql} GROUP BY ${columns} ORDER BY count DESC, key`,
    [...(kind === 'property' ? [path] : []), ...where.values],
  )
  return { kind, ...(property_id && { property_id }), values }
}
