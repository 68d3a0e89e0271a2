import type { Issue } from '@quorvel/core/types/issue.ts'
import { IssueRelationsSection } from '../relations/issue-relations-section.tsx'
import { IssueSidebarStack } from '../sidebar/issue-sidebar-frame.tsx'
import { IssuePropertiesSection } from '../sidebar/properties/issue-properties-section.tsx'
import type { UpdateIssueFields } from './use-update-issue-fields.ts'

interface IssueSidebarProps {
  issue: Issue
  update: UpdateIssueFields
}

export const IssueSidebar = ({ issue, update }: IssueSidebarProps) => (
  <IssueSidebarStack>
    <IssuePropertiesSection issue={issue} update={update} />
    <IssueRelationsSection issue={issue} />
  </IssueSidebarStack>
)
