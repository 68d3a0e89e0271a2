import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useIssueFacts } from '../surface/facts/use-issue-facts.ts'
import { CardFace } from './card-face.tsx'

export interface BoardCardContentProps {
  issue: Issue
  /** Its glyphs are pickers, where the page lets issues be changed. */
  editable?: boolean
  childProgress?: ChildProgress
  /** Where it goes without saying, leave it out. */
  project?: Project
}

/** A card as it is seen, such as the copy that follows the pointer. */
export const BoardCardContent = ({ issue, ...props }: BoardCardContentProps) => (
  <CardFace issue={issue} facts={useIssueFacts(issue.id)} {...props} />
)
