/*
 * Asks whether a change may start agents, then writes the change with or without starting them.
 * The modal takes its intent from `data`, builds the texts from it and passes the same intent to
 * the write hook. Both buttons and the send key go through `apply`, which locks the dialog with
 * `pending`, waits for the write and closes the dialog only if that resolves to true. A single
 * issue uses the plain update, and several use the batch update, whose results are merged into one
 * report.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useBatchUpdateIssues } from '@quorvel/core/issues/mutations/batch-update-issues.ts'
import { useUpdateIssue } from '@quorvel/core/issues/mutations/update-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import type { RunConfirmIntent } from '../actions/run-confirm-intent.ts'
import { mergeResults, useBatchResultToast } from '../batch/use-batch-result-toast.tsx'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { boldFenced, fenced } from './fenced.tsx'
import type { ModalProps } from '../../modals/modal-props.ts'
import { handleSendKey } from '../../modals/send-key.ts'
import { useUnreadKeys } from '../../modals/use-unread-keys.ts'

/**
 * Returns a function that writes the confirmed change. It shows errors itself, and resolves to whether the dialog can close. With
 * `isQuiet`, the change doesn't start the agents about which the dialog asks.
 */
function useConfirmedWrite({
  issueIds = [],
  mode,
  status,
  assigneeType,
  assigneeId,
  starting,
  stopsPreviousRuns,
  onApplied,
}: Partial<RunConfirmIntent>) {
  const { t } = useT('modals')
  const { t: ofIssues } = useT('issues')
  const failureText = useFailureText()
  const { mutateAsync: updateOne } = useUpdateIssue()
  const { mutateAsync: updateAll } = useBatchUpdateIssues()
  const { report } = useBatchResultToast()

  return async (isQuiet: boolean): Promise<boolean> => {
    // A promotion sends only the status. Otherwise both assignee fields are sent together, with
    // null for a missing one, so that type and id can't come from different assignees.
    const updates = {
      ...(mode === 'promote' && status
        ? { status }
        : { assignee_type: assigneeType ?? null, assignee_id: assigneeId ?? null }),
      ...(stopsPreviousRuns && { stop_previous_assignee_runs: true }),
    }
    const quietly = { ...updates, suppress_run: true }
    const [id, ...others] = issueIds
    if (id === undefined) return false
    try {
      if (others.length === 0) await updateOne({ id, ...(isQuiet ? quietly : updates) })
      else {
        // Without `starting`, every issue counts as one that would start an agent.
        const started = starting?.flatMap((one) => one.issueIds) ?? issueIds
        // Only issues that would start an agent get `suppress_run`. For the issues a, b and c,
        // where `starting` covers a and c, a quiet write sends a and c with the flag and b without
        // it. A normal write leaves this set empty, so all three go into the second part.
        const quiet = new Set(isQuiet ? started : [])
        const parts = [
          { ids: issueIds.filter((one) => quiet.has(one)), updates: quietly },
          { ids: issueIds.filter((one) => !quiet.has(one)), updates },
        ]
        // Empty parts are dropped, so a normal write sends one batch request and a quiet one sends
        // two at most.
        const results = await Promise.all(parts.filter(({ ids }) => ids.length > 0).map((part) => updateAll(part)))
        // A falsy report still lets the dialog close, but skips `onApplied`.
        if (!report(mergeResults(results), issueIds.length, { successMessage: null })) return true
      }
      onApplied?.()
      return true
    } catch (error) {
      // A conflict gets its own text instead of the general failure. Returning false keeps the
      // dialog open, so the user can try again.
      const isConflict = errorCode(error) === 'revision_conflict'
      const failure = t(($) => $.run_confirm.toast_failed)
      toast.error(isConflict ? ofIssues(($) => $.revision.conflict) : failureText(error, failure))
      return false
    }
  }
}

/** Asks for confirmation before a change starts an agent. It doesn't load anything first, so its buttons work immediately. */
export default function RunConfirmModal({ open, onClose, onOpenChangeComplete, data }: ModalProps) {
  const { t } = useT('modals')
  const { t: ofIssues } = useT('issues')
  const { getActorName } = useActorName()
  const statusLabel = useStatusLabel(useWorkspaceId())
  const intent = (data ?? {}) as Partial<RunConfirmIntent>
  const { issueIds = [], mode, assigneeType, assigneeId = '', assigneeName, status, starting = [] } = intent
  const write = useConfirmedWrite(intent)
  const [pending, setPending] = useState<'start' | 'quiet' | null>(null)
  const startRef = useRef<HTMLButtonElement>(null)
  const isUnread = useUnreadKeys()

  const apply = async (action: 'start' | 'quiet') => {
    // The send key reaches this function without a button, so disabling the buttons alone wouldn't
    // prevent a second write.
    if (pending || issueIds.length === 0) return
    setPending(action)
    const isDone = await write(action === 'quiet')
    // After a success, `pending` stays set, so the buttons remain disabled while the dialog
    // closes. It is reset only when the user has to choose again.
    if (isDone) onClose()
    else setPending(null)
  }

  // Uses the same condition as the write hook, so the texts match the change that is sent.
  const isPromotion = mode === 'promote' && status !== undefined
  const count = issueIds.length
  const name = fenced(assigneeName ?? getActorName(assigneeType === 'squad' ? 'squad' : 'agent', assigneeId))
  const texts = () => {
    if (!isPromotion) {
      const text =
        count > 1
          ? t(($) => $.run_confirm.assign_batch, { name, count })
          : t(($) => $.run_confirm.assign_single, { name })
      return { title: t(($) => $.run_confirm.title_assign), lines: [text] }
    }
    if (count === 1) {
      const text = t(($) => $.run_confirm.promote_single, { name, status: fenced(statusLabel(status)) })
      return { title: t(($) => $.run_confirm.title_promote), lines: [text] }
    }
    // Groups by the displayed name, since each line shows a name and a number. Entries named A, A
    // and B give one line for A with 2 and one for B with 1. Assignees with the same name share a
    // line, which also keeps the lines distinct as React keys.
    const byAgent = Map.groupBy(starting, (one) => getActorName(one.assigneeType, one.assigneeId))
    return {
      title: ofIssues(($) => $.workflows.confirm.title_several, { count, status: statusLabel(status) }),
      lines: Array.from(byAgent, ([agent, { length }]) =>
        t(($) => $.run_confirm.promote_batch, { name: fenced(agent), count: length }),
      ),
    }
  }
  const { title, lines } = texts()
  return (
    <Dialog
      open={open}
      isBusy={pending !== null}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      onOpenChangeComplete={onOpenChangeComplete}
    >
      <DialogContent initialFocus={startRef} onKeyDown={(event) => handleSendKey(event, () => void apply('start'))}>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>
            {lines.map((line) => (
              <span key={line} className="block">
                {boldFenced(line)}
              </span>
            ))}
          </DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button
            variant="outline"
            loading={pending === 'quiet'}
            disabled={pending !== null}
            onClick={() => void apply('quiet')}
          >
            {t(($) => $.run_confirm.dont_start)}
          </Button>
          <Button
            ref={startRef}
            variant="brand"
            loading={pending === 'start'}
            disabled={pending !== null}
            onClick={(click) => !isUnread(click) && void apply('start')}
          >
            {isPromotion ? t(($) => $.run_confirm.confirm_promote) : t(($) => $.run_confirm.confirm_assign)}
            {pending !== 'start' && <ActionShortcutKeycaps action="send" />}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
