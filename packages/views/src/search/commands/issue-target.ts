import type { Issue } from '@quorvel/core/types/issue.ts'
import { type CommandBarContext, withCursorLast } from '../command-bar-context.ts'

/** The issues to which an issue command applies. */
export type IssueTarget =
  | { kind: 'single'; issue: Issue }
  | { kind: 'batch'; issues: readonly Issue[]; clearSelection: () => void }

export const targetIssues = (target: IssueTarget): readonly Issue[] =>
  target.kind === 'single' ? [target.issue] : target.issues

/** Returns the open issue or the selection, whichever was registered last. Falls back to the focused issue of a list. */
export function issueTargetFromContexts(contexts: readonly CommandBarContext[]): IssueTarget | null {
  for (const context of withCursorLast(contexts)) {
    if (context.kind === 'issue') return { kind: 'single', issue: context.issue }
    if (context.kind === 'issues')
      return { kind: 'batch', issues: context.issues, clearSelection: context.clearSelection }
  }
  return null
}
