import { actorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import type {
  IssueTableGroup,
  IssueTableGroupDescriptor,
  IssueTableGroupValue,
} from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { assigneeGroupId, projectGroupId, propertyGroupId, statusGroupId } from '../grouping/group-ids.ts'

type Kind = IssueTableGroupValue['kind']
type Find = (issueId: string) => Issue | undefined

function valueOf(issue: Issue, kind: Kind, propertyId: string, find: Find): IssueTableGroupValue {
  const { status, assignee_type: type, assignee_id: id, project_id = null, parent_issue_id: parentId = null } = issue
  switch (kind) {
    case 'status':
      return { kind, status }
    case 'assignee':
      return { kind, actor: type && id ? { type, id } : null }
    case 'project':
      return { kind, project_id }
    case 'parent': {
      const parent = parentId === null ? undefined : find(parentId)
      if (parent) return { kind, parent_id: parentId, value_state: 'value', parent }
      return { kind, parent_id: parentId, value_state: parentId === null ? 'unset' : 'unavailable' }
    }
    default: {
      const value = issue.properties?.[propertyId]
      return { kind, property_id: propertyId, value_state: value === undefined ? 'unset' : 'value', value }
    }
  }
}

function keyOf(value: IssueTableGroupValue): string {
  switch (value.kind) {
    case 'status':
      return statusGroupId(value.status)
    case 'assignee':
      return value.actor ? `assignee:${actorValue(value.actor)}` : assigneeGroupId(null, null)
    case 'project':
      return projectGroupId(value.project_id)
    case 'parent':
      return `parent:${value.parent_id ?? 'none'}`
    default:
      return propertyGroupId(value.property_id, (value.value ?? null) as string | null)
  }
}

const cellKey = (groupKey: string, status: string) => `${groupKey}|${statusGroupId(status)}`

/** The key of an issue's branch in a grouped query. With compound grouping, a branch is one status within a lane. */
export function branchKeyOf(issue: Issue, group: IssueTableGroup, find: Find): string {
  if (group.kind === 'none') return ''
  const key = keyOf(valueOf(issue, kindOf(group), propertyOf(group), find))
  return group.kind === 'compound' ? cellKey(key, issue.status) : key
}

const kindOf = (group: Exclude<IssueTableGroup, { kind: 'none' }>): Kind =>
  group.kind === 'compound' ? group.primary : (group.kind as Kind)
const propertyOf = (group: IssueTableGroup) => (group.kind === 'property' ? group.property_id : '')

type Branches = ReadonlyMap<string, readonly Issue[]>

export const branchesOf = (issues: readonly Issue[], group: IssueTableGroup, find: Find): Branches =>
  Map.groupBy(issues, (issue) => branchKeyOf(issue, group, find))

/** The group descriptors, in the server's response format. */
export function describeGroups(branches: Branches, group: IssueTableGroup, find: Find): IssueTableGroupDescriptor[] {
  if (group.kind === 'none') return []
  const valueIn = ([first]: readonly Issue[], kind = kindOf(group)) => valueOf(first!, kind, propertyOf(group), find)
  return [...Map.groupBy(branches, ([, issues]) => keyOf(valueIn(issues)))].map(([key, own]) => {
    const cells = own.map(([cell, issues]) => ({ key: cell, count: issues.length, value: valueIn(issues, 'status') }))
    return {
      key,
      count: cells.reduce((sum, { count }) => sum + count, 0),
      value: valueIn(own[0]![1]),
      ...(group.kind === 'compound' && { secondary_groups: cells }),
    }
  })
}
