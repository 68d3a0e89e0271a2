import { issueBehavesAsAny } from '@quorvel/core/issues/status-category.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

/** The issues that get a row in the chart. */
export const ganttCanvasRows = (issues: readonly Issue[], showCompleted: boolean): readonly Issue[] =>
  showCompleted ? issues : issues.filter((issue) => !issueBehavesAsAny(issue, ['done', 'closed']))
