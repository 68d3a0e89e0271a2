import type { Issue } from '@quorvel/core/types/issue.ts'
import { useModalStore } from '../../modals/modal-store.ts'

/** Opens the dialog to choose the original issue. */
export function useMarkDuplicate({ id }: Pick<Issue, 'id'>): () => void {
  const open = useModalStore((state) => state.open)
  return () => open('issue-mark-duplicate', { issueId: id })
}
