import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { IssueTableGroupValue } from '@quorvel/core/types/issue-table.ts'
import type { Call } from '../../engine/call.ts'
import { canSee, membershipOf, sightOfCall, users } from '../../engine/people.ts'
import { refuse } from '../../engine/refusal.ts'
import { agents } from '../../families/agents.ts'
import { squads } from '../../families/squads.ts'
import { catalogOf, categories } from '../../families/statuses.ts'
import { projects } from '../../projects/projects.ts'
import { identifierOf, type StoredIssue } from '../issue.ts'
import { properties } from '../properties.ts'
import { pathOf } from './property.ts'

/** Defines how issues are grouped by a field. Issues without a value have the group value null. */
export interface Grouping {
  /** The prefix of the group keys, and what follows it for issues without a value. */
  prefix: string
  empty: string
  /** The SQL expressions that form the value, which is joined by colons. Columns with an index are fastest. */
  by: (issue: string) => string[]
  /** Returns undefined for a group that the caller may not see. */
  describe: (value: string | null) => { value: IssueTableGroupValue; name?: string } | undefined
  /** These groups come first, in this order, and are shown even without issues. All others are sorted by name. */
  fixed?: string[]
}

/** The SQL expression for the value as a single text, or null if the issue has none. */
export const valueOf = ({ by }: Grouping, issue: string): string => by(issue).join(` || ':' || `)

const actorIn = (text: string) => {
  const colon = text.indexOf(':')
  return { type: text.slice(0, colon) as ActorType, id: text.slice(colon + 1) }
}

function nameOf({ store, workspace }: Call, { type, id }: { type: string; id: string }): string | undefined {
  if (type !== 'member') return (type === 'squad' ? squads : agents).find(store, id)?.name
  return membershipOf(store, workspace.id, id) && users.find(store, id)?.name
}

export function groupingOf(call: Call, kind: string, propertyId = ''): Grouping {
  const { store, workspace } = call
  switch (kind) {
    case 'status':
      return {
        prefix: 'status:',
        empty: '',
        by: (issue) => [`${issue}.status`],
        describe: (status) => ({ value: { kind, status: status ?? '' } }),
        fixed: catalogOf(store, workspace.id)
          .filter(({ archived_at }) => !archived_at)
          .map(({ key }) => key),
      }
    case 'status_category':
      return {
        prefix: 'status:',
        empty: '',
        by: (issue) => [`${issue}.status_category`],
        describe: (status) => ({ value: { kind: 'status', status: status ?? '' } }),
        fixed: categories,
      }
    case 'assignee':
      return {
        prefix: 'assignee:',
        empty: 'unassigned',
        by: (issue) => [`${issue}.assignee_type`, `${issue}.assignee_id`],
        describe(text) {
          const actor = text === null ? null : actorIn(text)
          return { value: { kind, actor }, name: (actor && nameOf(call, actor)) ?? '' }
        },
      }
    case 'project':
      return {
        prefix: 'project:',
        empty: 'none',
        by: (issue) => [`${issue}.project_id`],
        describe: (id) => ({
          value: { kind, project_id: id },
          name: (id && projects.find(store, id)?.title) || '',
        }),
      }
    case 'parent':
      return groupingByParent(call)
    case 'property':
      return groupingByProperty(call, propertyId)
    default:
      return refuse(400, `Issues cannot be grouped by "${kind}".`, { code: 'invalid_query' })
  }
}

type Parent = Pick<StoredIssue, 'id' | 'number' | 'title' | 'status' | 'project_id'>

function groupingByParent(call: Call): Grouping {
  const { store, workspace } = call
  const kind = 'parent'
  // Loaded together on first use, because there can be thousands of parents, each with its own group.
  let parents: Map<string, Parent> | undefined
  function readParents() {
    const sight = sightOfCall(call)
    const rows = store.db.all<Parent>(
      `SELECT id, number, title, status, project_id FROM issues
       WHERE workspace_id = ? AND id IN (SELECT parent_issue_id FROM issues WHERE parent_issue_id IS NOT NULL)`,
      [workspace.id],
    )
    return new Map(rows.filter(({ project_id }) => canSee(sight, project_id)).map((parent) => [parent.id, parent]))
  }
  return {
    prefix: 'parent:',
    empty: 'none',
    by: (issue) => [`${issue}.parent_issue_id`],
    describe(id) {
      if (id === null) return { value: { kind, parent_id: null, value_state: 'unset' } }
      parents ??= readParents()
      const parent = parents.get(id)
      if (!parent) return undefined
      const { title, status } = parent
      const shown = { id, identifier: identifierOf(call, parent), title, status }
      return { value: { kind, parent_id: id, value_state: 'value', parent: shown }, name: title }
    },
  }
}

function groupingByProperty({ store, workspace }: Call, id: string): Grouping {
  const property = properties.find(store, id)
  if (property?.workspace_id !== workspace.id)
    return refuse(400, 'Issues cannot be grouped by this property.', { code: 'invalid_query' })
  const isCheckbox = property.type === 'checkbox'
  // Safe to use in the SQL, because this is the id of a stored property and not the user's input.
  const path = `'${pathOf(property.id)}'`
  return {
    prefix: `property:${id}:`,
    empty: '',
    by: (issue) => [isCheckbox ? `json_type(${issue}.properties, ${path})` : `${issue}.properties ->> ${path}`],
    describe: (value) => ({
      value: {
        kind: 'property',
        property_id: id,
        ...(value === null
          ? { value_state: 'unset' }
          : { value_state: 'value', value: isCheckbox ? value === 'true' : value }),
      },
      name: value ?? '',
    }),
    fixed: isCheckbox ? ['true', 'false'] : (property.config.options ?? []).map((option) => option.id),
  }
}
