import type { Issue } from '@quorvel/core/types/issue.ts'
import { type CommandBarContext, withCursorLast } from '../command-bar-context.ts'

/** What an issue command changes. */
export type IssueTarget =
  | { kind: 'single'; issue: Issue }
  | { kind: 'batch'; issues: readonly Issue[]; clearSelection: () => void }

export const targetIssues = (target: IssueTarget): readonly Issue[] =>
  target.kind === 'single' ? [target.issue] : target.issues

/** An open issue or a selection, whichever came last; the issue under a list's cursor only without either. */
export function issueTargetFromContexts(contexts: readonly CommandBarContext[]): IssueTarget | null {
  for (const context of withCursorLast(contexts)) {
    if (context.kind === 'issue') return { kind: 'single', issue: context.issue }
    if (context.kind === 'issues')
      return { kind: 'batch', issues: context.issues, clearSelection: context.clearSelection }
  }
  return null
}
