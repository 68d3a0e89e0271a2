/*
 * Lets the user pick an issue and stores a dependency in the given direction. The picker stays
 * open while the request runs and shows its progress and error, and it closes only after success.
 * The issue itself, its parent, its sub-issues and the issues already linked by hand in this
 * direction aren't offered.
 */
import { useUpdateIssueBlockers, useUpdateIssueBlocking } from '@quorvel/core/issues/relations/blocker-writes.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useIsClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { IssuePickerModal } from './issue-picker-modal.tsx'
import type { ModalProps } from '../../../modals/modal-props.ts'
import { modalText } from '../../../modals/modal-text.ts'
import { useFailureToast } from '../../../platform/use-failure-toast.ts'
import { useIssueFamily } from './use-issue-family.ts'

interface AddBlockerIssueModalProps extends ModalProps {
  /** "blocked_by" selects an issue that blocks this one, "blocking" selects one that this issue blocks. */
  direction?: 'blocked_by' | 'blocking'
}

/** Adds a dependency between two issues. */
export default function AddBlockerIssueModal(props: AddBlockerIssueModalProps) {
  const { open, onClose, onOpenChangeComplete, data, direction = 'blocked_by' } = props
  const { t } = useT('issues')
  const failureText = useFailureText()
  const ws = useWorkspaceId()
  const id = modalText(data, 'issueId')
  const { issue, parentId } = useIssueFamily(id)
  // Both hooks run on every render, as React requires the same hooks each time. `direction` only
  // decides which of the two is used.
  const blockers = useUpdateIssueBlockers(ws, id)
  const blocking = useUpdateIssueBlocking(ws, id)
  const isWaiting = direction === 'blocked_by'
  // Progress and error must come from the mutation that `add` calls, or the picker would show the
  // state of the idle one.
  const { isPending, error } = isWaiting ? blockers : blocking
  const failed = t(($) => $.detail.update_failed)
  const showFailure = useFailureToast()
  // A ref, so that `add` reads the state at the moment of the failure and not the one from the
  // render in which the pick was made.
  const isClosed = useIsClosed()
  const add = async (otherId: string) => {
    try {
      await (isWaiting
        ? blockers.mutateAsync({ blocked_by: [otherId] })
        : blocking.mutateAsync({ dependentId: otherId }))
      // Reached only after the write has succeeded. After a failure the picker stays open, so the
      // user can choose again.
      onClose()
    } catch (failure) {
      // The picker shows it otherwise.
      if (isClosed.current) showFailure(failure, failed)
    }
  }
  // Only excludes dependencies that were added manually. Those that follow from the stages can still be added manually as well.
  const linked = (issue?.[direction] ?? []).filter(({ via }) => via === 'manual')

  return (
    <IssuePickerModal
      open={open}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
      title={isWaiting ? t(($) => $.relations.wait_title) : t(($) => $.relations.block_title)}
      description={isWaiting ? t(($) => $.waiting.picker_hint) : t(($) => $.relations.blocking_picker_hint)}
      excludeIds={[id, ...(parentId ? [parentId] : []), ...linked.map((other) => other.id)]}
      isSelectable={(candidate) => candidate.parent_issue_id !== id}
      addsSeveral
      closeOnSelect={false}
      pending={isPending}
      error={error !== null && failureText(error, failed)}
      onSelect={(picked) => void add(picked.id)}
    />
  )
}
