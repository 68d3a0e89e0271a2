import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useMemo } from 'react'
import type { RunRules } from './run-confirm-intent.ts'

/** Returns what `runConfirmIntent` needs to know about the workspace. */
export function useRunRules(): RunRules {
  const { entryOf } = useIssueStatuses(useWorkspaceId())
  const { takesWork } = useActorName()
  return useMemo(() => ({ entryOf, takesWork }), [entryOf, takesWork])
}
