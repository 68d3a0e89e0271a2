import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import { runConfirmIntent } from './run-confirm-intent.ts'

type Issue = Parameters<typeof runConfirmIntent>[0]
type Catalog = Parameters<typeof runConfirmIntent>[2]

/** Writes a change. If it would start an agent, opens the confirmation dialog instead, which writes the change itself. */
export function confirmOrWrite(issue: Issue, updates: IssueUpdate, statuses: Catalog, write: () => void): void {
  const intent = runConfirmIntent(issue, updates, statuses)
  if (intent) useModalStore.getState().open('issue-run-confirm', { ...intent })
  else write()
}
