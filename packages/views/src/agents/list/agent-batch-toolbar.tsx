/*
 * Shows a bar of bulk actions for the selected agents and the dialogs that go with them. The rows
 * are split by ownership and by archive state, and each action gets only the part it applies to:
 * restoring takes the archived agents, archiving the active ones, and a change of access those
 * that the viewer owns. All three run through the same helper, which sends the requests, clears
 * the selection and shows the first failure. A single state value tells which dialog is open, so
 * there is never more than one.
 */
import { useAgentBatch } from '@quorvel/core/agents/agent-mutations.ts'
import type { AgentListRow } from '@quorvel/core/agents/agent-rows.ts'
import { api } from '@quorvel/core/api/client.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { Archive, ArchiveRestore, KeyRound } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { CollectionBatchBar } from '../../layout/collection-list/collection-batch-bar.tsx'
import { Confirm } from '../../modals/confirm.tsx'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import type { AccessChange } from '../settings/access/access-change.ts'
import { AccessPicker } from '../settings/access/access-picker.tsx'

interface AgentBatchToolbarProps {
  /** The selected rows that match the current filters. */
  rows: readonly AgentListRow[]
  /**
   * Only needed by the access picker, which gets them through the dialog.
   */
  members: readonly Member[]
  currentUserId: string | null
  /**
   * Called when a batch has finished, even if some of its requests failed. The bar gets it too.
   */
  onClear: () => void
}

/**
 * The two numbers add up to the number of targets. The object is spread into the parameters of a
 * translation, so renaming a property also changes what that message can refer to.
 */
interface BatchSummary {
  succeeded: number
  failed: number
}

/** Sends a request for each agent. A refusal doesn't stop the others. */
function useRunBatch(onClear: () => void) {
  const showFailure = useFailureToast()
  const { mutateAsync: send, isPending: isBusy } = useAgentBatch()
  const runBatch = async (
    request: (agentId: string) => Promise<unknown>,
    targets: readonly AgentListRow[],
  ): Promise<BatchSummary> => {
    // Resolves to the list of failures instead of rejecting at the first refusal, so the counts
    // below follow from its length.
    const failures = await send({ agentIds: targets.map(({ agent }) => agent.id), request })
    // Runs after a partial failure too, so the agents that failed don't stay selected.
    onClear()
    // Only the first failure is shown, so that a batch with many refusals doesn't fill the screen
    // with toasts.
    if (failures.length > 0) showFailure(failures[0])
    // With 3 targets and 1 failure, this gives 2 succeeded and 1 failed.
    return { succeeded: targets.length - failures.length, failed: failures.length }
  }
  return { runBatch, isBusy }
}

export function AgentBatchToolbar({ rows, members, currentUserId, onClear }: AgentBatchToolbarProps) {
  const { t } = useT('agents')
  const { runBatch, isBusy } = useRunBatch(onClear)
  // Undefined means that no dialog is open. React allows the reset during render below, because it
  // is the component's own state, and the check of `dialog` keeps it from looping.
  const [dialog, setDialog] = useState<'archive' | 'access'>()
  // Closes the dialog if the selection becomes empty, for example because a refetch no longer includes the agents.
  if (dialog && rows.length === 0) setDialog(undefined)
  // Also passed as `onOpenChange`. It ignores the value it gets there, because the dialogs are
  // only opened by the buttons in the bar.
  const close = () => setDialog(undefined)

  // Being allowed to manage an agent isn't enough to change its access, so this list can be
  // shorter than the selection. The dialog reports the difference as skipped.
  const owned = rows.filter(({ isOwnedByMe }) => isOwnedByMe)
  const active = rows.filter(({ agent }) => !agent.archived_at)
  const archived = rows.filter(({ agent }) => agent.archived_at)
  // A single agent that the viewer can't manage disables restoring and archiving for the whole
  // selection. It is also true for an empty selection, but then neither button is rendered.
  const canManageAll = rows.every(({ canManage }) => canManage)

  // Closes the dialog first, then sends the change to the owned agents. If 1 of 2 requests fails,
  // the viewer sees the message of that failure from `runBatch` and a second toast with the counts
  // 1 and 1. If all succeed, no toast is shown here.
  const applyAccessBulk = async (change: AccessChange) => {
    close()
    const summary = await runBatch((id) => api.updateAgent(id, change), owned)
    if (summary.failed > 0) toast.error(t(($) => $.row_actions.set_access_bulk_partial, { ...summary }))
  }
  return (
    <>
      <CollectionBatchBar count={rows.length} onClear={onClear}>
        {archived.length > 0 && (
          <Button
            variant="ghost"
            size="sm"
            disabled={!canManageAll || isBusy}
            onClick={() => void runBatch((id) => api.restoreAgent(id), archived)}
          >
            <ArchiveRestore />
            {t(($) => $.row_actions.restore)}
          </Button>
        )}
        {active.length > 0 && (
          <>
            <Button
              variant="ghost"
              size="sm"
              disabled={owned.length === 0 || isBusy}
              onClick={() => setDialog('access')}
            >
              <KeyRound />
              {t(($) => $.row_actions.set_access)}
            </Button>
            <Button variant="ghost" size="sm" disabled={!canManageAll || isBusy} onClick={() => setDialog('archive')}>
              <Archive />
              {t(($) => $.row_actions.archive)}
            </Button>
          </>
        )}
      </CollectionBatchBar>
      {rows.length > 0 && (
        <>
          <Confirm
            open={dialog === 'archive'}
            onOpenChange={close}
            title={
              rows.length === 1
                ? t(($) => $.row_actions.archive_dialog_title, { name: rows[0]!.agent.name })
                : t(($) => $.row_actions.archive_many_title, { count: rows.length })
            }
            description={t(($) => $.row_actions.archive_dialog_description)}
            cancelLabel={t(($) => $.row_actions.archive_dialog_cancel)}
            confirmLabel={t(($) => $.row_actions.archive_dialog_confirm)}
            destructive
            onConfirm={() => runBatch((id) => api.archiveAgent(id), active)}
          />
          {dialog === 'access' && (
            <AccessDialog
              ownedCount={owned.length}
              skippedCount={rows.length - owned.length}
              {...{ members, currentUserId, isBusy }}
              onClose={close}
              onConfirm={(change) => void applyAccessBulk(change)}
            />
          )}
        </>
      )}
    </>
  )
}

interface AccessDialogProps {
  /**
   * At least 1 when the dialog opens, because its button is disabled if the viewer owns none of
   * the selected agents.
   */
  ownedCount: number
  /**
   * The number of selected agents that other people own. They stay unchanged, because only owners can change an agent's
   * access.
   */
  skippedCount: number
  members: readonly Member[]
  /**
   * Given to the picker as the owner, which fits because the change is only sent to agents that
   * the viewer owns.
   */
  currentUserId: string | null
  isBusy: boolean
  onClose: () => void
  onConfirm: (change: AccessChange) => void
}

/**
 * Defined outside the component, so that the picker gets the same array on every render. A literal
 * in the JSX would be a new reference each time and look like a changed prop.
 */
const noTargets: never[] = []

/**
 * The selected agents can differ in their access, so the picker starts from a fixed private
 * setting without targets instead of a current value. The dialog is only mounted while it is open,
 * so an earlier choice is gone when it is opened again.
 */
function AccessDialog({
  ownedCount,
  skippedCount,
  members,
  currentUserId,
  isBusy,
  onClose,
  onConfirm,
}: AccessDialogProps) {
  const { t } = useT('agents')
  // Set by the picker. It stays undefined until the choice is complete, for example while
  // "Specific people" is chosen but nobody is picked, and that keeps the confirm button disabled.
  const [change, setChange] = useState<AccessChange>()
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t(($) => $.row_actions.set_access_dialog_title)}</DialogTitle>
          <DialogDescription aria-live="polite">
            {t(($) => $.row_actions.set_access_applies_to, { count: ownedCount })}
            {skippedCount > 0 && ` ${t(($) => $.row_actions.set_access_skipped, { count: skippedCount })}`}
          </DialogDescription>
        </DialogHeader>
        <div className="overflow-hidden rounded-card border border-surface-border">
          <AccessPicker
            permissionMode="private"
            invocationTargets={noTargets}
            members={members}
            ownerId={currentUserId}
            hideFooter
            onReadyChange={setChange}
          />
        </div>
        <DialogFooter>
          <Button variant="outline" disabled={isBusy} onClick={onClose}>
            {t(($) => $.row_actions.archive_dialog_cancel)}
          </Button>
          <Button loading={isBusy} disabled={!change || isBusy} onClick={() => change && onConfirm(change)}>
            {t(($) => $.row_actions.set_access_dialog_confirm)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
