import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import { runConfirmIntent } from './run-confirm-intent.ts'

type Issue = Parameters<typeof runConfirmIntent>[0]
type Catalog = Parameters<typeof runConfirmIntent>[2]

/** A change that hands work to an agent opens its confirmation, which writes the change itself. Any other is written at once. */
export function confirmOrWrite(issue: Issue, updates: IssueUpdate, statuses: Catalog, write: () => void): void {
  const intent = runConfirmIntent(issue, updates, statuses)
  if (intent) useModalStore.getState().open('issue-run-confirm', { ...intent })
  else write()
}
