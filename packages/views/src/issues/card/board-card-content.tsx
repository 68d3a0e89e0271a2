import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useIssueFacts } from '../surface/facts/use-issue-facts.ts'
import { CardFace } from './card-face.tsx'

export interface BoardCardContentProps {
  issue: Issue
  /** Whether the card's icons open pickers. This also requires a page on which issues can be changed. */
  editable?: boolean
  childProgress?: ChildProgress
  /** The issue's project. Omit it on a project's own page. */
  project?: Project
}

/** The content of a card without links and drag handling, such as for the copy that follows the pointer. */
export const BoardCardContent = ({ issue, ...props }: BoardCardContentProps) => (
  <CardFace issue={issue} facts={useIssueFacts(issue.id)} {...props} />
)
