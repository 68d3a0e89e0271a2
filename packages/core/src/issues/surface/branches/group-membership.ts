import type { ActorRef } from '../../../types/actor.ts'
import type { IssueTableGroupDescriptor, IssueTableGroupValue } from '../../../types/issue-table.ts'
import type { Issue } from '../../../types/issue.ts'
import { issueStatusCategory } from '../../status-category.ts'

/** The groups that contain rows themselves. For a compound group, these are its cells for the visible statuses. */
export const branchDescriptors = (
  descriptors: readonly IssueTableGroupDescriptor[],
  secondaryValues?: readonly string[],
): IssueTableGroupDescriptor[] =>
  descriptors.flatMap((descriptor) => {
    const cells = descriptor.secondary_groups
    if (!cells?.length) return [descriptor]
    return cells.filter(({ value }) => value.kind !== 'status' || (secondaryValues?.includes(value.status) ?? true))
  })

/**
 * Whether the issue still belongs to the group in which the server returned it. After an optimistic change it may not.
 */
export function issueMatchesDescriptor(
  issue: Issue,
  descriptor: IssueTableGroupDescriptor,
  primary?: IssueTableGroupDescriptor,
  secondaryIsCategory = false,
): boolean {
  const { value } = descriptor
  if (value.kind === 'status') {
    const own = secondaryIsCategory ? issueStatusCategory(issue) : issue.status
    if (own !== value.status) return false
  }
  return matchesOwner(issue, primary?.value ?? value, secondaryIsCategory && !primary)
}

function matchesOwner(issue: Issue, owner: IssueTableGroupValue, isCategory: boolean): boolean {
  switch (owner.kind) {
    case 'assignee':
      return isAssignedTo(issue, owner.actor)
    case 'project':
      return (issue.project_id ?? null) === owner.project_id
    case 'parent':
      // The lane for inaccessible parents contains issues of several parents, without their ids.
      if (owner.value_state === 'unavailable' && owner.parent_id === null) return Boolean(issue.parent_issue_id)
      return (issue.parent_issue_id ?? null) === owner.parent_id
    case 'property':
      return matchesProperty(issue.properties?.[owner.property_id], owner)
    default:
      return isCategory || issue.status === owner.status
  }
}

const isAssignedTo = ({ assignee_type: type, assignee_id: id }: Issue, actor: ActorRef | null) =>
  actor ? type === actor.type && id === actor.id : !type && !id

function matchesProperty(
  held: unknown,
  { value_state: state, value }: Extract<IssueTableGroupValue, { kind: 'property' }>,
): boolean {
  const hasValue = held !== undefined && held !== null
  if (state === 'unset') return !hasValue
  if (state === 'value') return held === value
  return value === undefined || value === null ? hasValue : held === value
}
