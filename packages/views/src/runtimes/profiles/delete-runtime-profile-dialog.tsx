/*
 * Asks for confirmation before deleting a runtime profile, and keeps the dialog usable when the
 * server refuses. On confirmation it sends the profile's id through the delete mutation. A refusal
 * that parses as a bound conflict becomes a warning inside the dialog, and success shows a toast
 * before the parent is told.
 */
import type { RuntimeProfile } from '@quorvel/core/api/endpoints/runtimes.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { parseRuntimeProfileBoundConflict, useDeleteRuntimeProfile } from '@quorvel/core/runtimes/runtime-mutations.ts'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { Confirm } from '../../modals/confirm.tsx'

interface DeleteRuntimeProfileDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  profile: RuntimeProfile
  wsId: string
  onDeleted: () => void
}

/** Confirms and deletes a custom runtime, which removes it from all machines. */
export function DeleteRuntimeProfileDialog({
  open,
  onOpenChange,
  profile,
  wsId,
  onDeleted,
}: DeleteRuntimeProfileDialogProps) {
  const { t } = useT('runtimes')
  const { mutateAsync: deleteProfile } = useDeleteRuntimeProfile(wsId)
  /** The server's reason for refusing to delete the profile. */
  const [conflict, setConflict] = useState<string>()
  const [wasOpen, setWasOpen] = useState(open)
  // Resetting during render, whenever `open` flips, means a reopened dialog starts without the
  // warning from the previous attempt.
  if (wasOpen !== open) {
    setWasOpen(open)
    setConflict(undefined)
  }

  async function confirm() {
    try {
      await deleteProfile(profile.id)
    } catch (error) {
      const bound = parseRuntimeProfileBoundConflict(error)
      // Errors that aren't a bound conflict are rethrown to `Confirm`, which holds the generic
      // failure text. An empty conflict message falls back to the translated one.
      if (!bound) throw error
      setConflict(bound.message || t(($) => $.profiles.delete_dialog.error_bound))
      // False reports that nothing was deleted, so neither the toast nor `onDeleted` runs.
      return false
    }
    toast.success(t(($) => $.profiles.delete_dialog.toast_deleted))
    onDeleted()
    return true
  }

  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.profiles.delete_dialog.title)}
      description={t(($) => $.profiles.delete_dialog.description, { name: profile.display_name })}
      cancelLabel={t(($) => $.profiles.delete_dialog.cancel)}
      confirmLabel={t(($) => $.profiles.delete_dialog.confirm)}
      busyLabel={t(($) => $.profiles.delete_dialog.deleting)}
      destructive
      failure={t(($) => $.profiles.delete_dialog.error_generic)}
      onConfirm={confirm}
    >
      {conflict && (
        <Notice role="alert" tone="warning" icon={<TriangleAlert />}>
          {conflict}
        </Notice>
      )}
    </Confirm>
  )
}
