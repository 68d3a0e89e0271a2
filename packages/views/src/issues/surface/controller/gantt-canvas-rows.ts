import { issueBehavesAsAny } from '@quorvel/core/issues/status-category.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

/** Returns the issues that get a row in the Gantt chart. */
export const ganttCanvasRows = (issues: readonly Issue[], showCompleted: boolean): readonly Issue[] =>
  showCompleted ? issues : issues.filter((issue) => !issueBehavesAsAny(issue, ['done', 'closed']))
