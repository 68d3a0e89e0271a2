/*
 * Lists the active quick actions of the workspace and runs the picked one on a single issue. The
 * inbox is told the name of the action and gets the result of the run.
 */
import { noteInboxQuickAction } from '@quorvel/core/inbox/bar-action-notes.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useActiveQuickActions } from '@quorvel/core/quick-actions/quick-action-data.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Zap } from 'lucide-react'
import { targetNameOf } from '../../issues/quick-actions/quick-action-target.tsx'
import { useQuickActionRunner } from '../../issues/quick-actions/use-quick-action-run.ts'
import { RowHint } from '../shell/palette-list.tsx'
import { OptionList } from './option-list.tsx'

export function IssueQuickActionPage({ issue, query }: { issue: Issue; query: string }) {
  const { t } = useT('search')
  const { t: issueText } = useT('issues')
  const { actions } = useActiveQuickActions(useWorkspaceId())
  // Bound to this issue, so a pick only has to supply the action.
  const run = useQuickActionRunner(issue.id)
  return (
    <OptionList
      heading={t(($) => $.pages.quick_actions)}
      query={query}
      options={actions.map((action) => ({
        value: `quick-action:${action.id}`,
        label: action.name,
        icon: <Zap size={16} />,
        trailing: (
          <RowHint>
            {issueText(($) => $.detail.quick_action_runs_as, { name: targetNameOf(action, issueText) })}
          </RowHint>
        ),
        // Arguments are evaluated first, so `run(action)` has already been called when the note is
        // made. The note receives what the run returned, and `void` discards the final value.
        onPick: () => void noteInboxQuickAction(issue.id, action.name, run(action)),
      }))}
    />
  )
}
