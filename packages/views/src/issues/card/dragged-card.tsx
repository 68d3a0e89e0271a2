/*
 * Renders the floating copy of a card, or nothing without an issue. Progress and project are
 * looked up in the view's maps by id, and `BoardCardContent` does the drawing without being made
 * editable.
 */
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { IssueViewProps } from '../surface/views/issue-view-props.ts'
import { BoardCardContent } from './board-card-content.tsx'

interface DraggedCardProps extends Pick<IssueViewProps, 'childProgressMap' | 'projectMap'> {
  issue: Issue | undefined
}

/** The copy of a card that follows the pointer. */
export const DraggedCard = ({ issue, childProgressMap, projectMap }: DraggedCardProps) =>
  issue && (
    <div className="w-67">
      <BoardCardContent
        issue={issue}
        childProgress={childProgressMap.get(issue.id)}
        project={projectMap.get(issue.project_id ?? '')}
      />
    </div>
  )
