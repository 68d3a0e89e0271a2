/*
 * Renders the action controls for one autopilot: buttons to edit it and run it, a menu entry that
 * copies its link, and a deletion that has to be confirmed. Without write access, only the copy
 * entry remains. Choosing delete merely sets a flag in the outer component; the confirmation
 * dialog reads this flag and sends the request. It is rendered beside the menu, not inside it, so
 * it doesn't depend on the menu staying open.
 */
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useDeleteAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { Link, Pencil, Play, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { MoreActionsMenu } from '../../layout/object-page/more-actions-menu.tsx'
import { Confirm } from '../../modals/confirm.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { toastCopied } from '../../platform/toast-copied.ts'
import { useRunAutopilotNow } from '../use-run-autopilot-now.ts'

interface AutopilotHeaderActionsProps {
  autopilot: Autopilot
  /**
   * If false, edit, run and delete aren't rendered at all. Copying the link needs no write access.
   */
  canWrite: boolean
  onEdit: () => void
}

export function AutopilotHeaderActions({ autopilot, canWrite, onEdit }: AutopilotHeaderActionsProps) {
  const { t } = useT('autopilots')
  const paths = useWorkspacePaths()
  const { getShareableUrl } = useNavigationActions()
  // `isPending` swaps the button's icon and text and blocks a second press while a run is being
  // started. The button is also disabled for each status but 'active', so a paused autopilot still
  // shows it, but can't be run from here.
  const { runNow, isPending } = useRunAutopilotNow()
  const [isDeleteOpen, setDeleteOpen] = useState(false)
  const { id, status } = autopilot
  return (
    <>
      {canWrite && (
        <>
          <Button variant="outline" size="sm" onClick={onEdit}>
            <Pencil />
            {t(($) => $.detail.edit)}
          </Button>
          <Button
            size="sm"
            loading={isPending}
            disabled={isPending || status !== 'active'}
            onClick={() => void runNow(id)}
          >
            {!isPending && <Play />}
            {isPending ? t(($) => $.detail.running) : t(($) => $.detail.run_now)}
          </Button>
        </>
      )}
      <MoreActionsMenu>
        <DropdownMenuItem
          onClick={() =>
            void toastCopied(
              copyText(getShareableUrl(paths.autopilotDetail(id))),
              t(($) => $.detail.link_copied),
              t(($) => $.detail.link_copy_failed),
            )
          }
        >
          <Link />
          {t(($) => $.detail.copy_link)}
        </DropdownMenuItem>
        {canWrite && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive" onClick={() => setDeleteOpen(true)}>
              <Trash2 />
              {t(($) => $.detail.delete_button)}
            </DropdownMenuItem>
          </>
        )}
      </MoreActionsMenu>
      <DeleteConfirmation autopilot={autopilot} open={isDeleteOpen} onOpenChange={setDeleteOpen} />
    </>
  )
}

interface DeleteConfirmationProps {
  autopilot: Autopilot
  open: boolean
  onOpenChange: (open: boolean) => void
}

function DeleteConfirmation({ autopilot: { id, title }, open, onOpenChange }: DeleteConfirmationProps) {
  const { t } = useT('autopilots')
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const { mutateAsync: deleteAutopilot } = useDeleteAutopilot()
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.detail.delete_dialog.title)}
      description={t(($) => $.detail.delete_dialog.description, { title })}
      cancelLabel={t(($) => $.detail.delete_dialog.cancel)}
      confirmLabel={t(($) => $.detail.delete_dialog.confirm)}
      busyLabel={t(($) => $.detail.delete_dialog.deleting)}
      destructive
      failure={t(($) => $.detail.toast_delete_failed)}
      onConfirm={async () => {
        // Awaited, so a rejected request skips the toast and the navigation below. The rejection
        // goes back to `Confirm`, which was given the `failure` text.
        await deleteAutopilot(id)
        toast.success(t(($) => $.detail.toast_deleted))
        // Comes last, because the page being shown belongs to the autopilot that was just deleted.
        push(paths.autopilots())
      }}
    />
  )
}
