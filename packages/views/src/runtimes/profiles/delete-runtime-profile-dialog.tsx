import type { RuntimeProfile } from '@quorvel/core/api/endpoints/runtimes.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { parseRuntimeProfileBoundConflict, useDeleteRuntimeProfile } from '@quorvel/core/runtimes/runtime-mutations.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@quorvel/ui/components/alert-dialog.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'

interface DeleteRuntimeProfileDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  profile: RuntimeProfile
  wsId: string
  /** Called after the deletion. The caller must close the dialog. */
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
  const showFailure = useFailureToast()
  const { mutateAsync: deleteProfile, isPending } = useDeleteRuntimeProfile(wsId)
  /** The server's reason for refusing to delete the profile. */
  const [conflict, setConflict] = useState<string>()
  const [wasOpen, setWasOpen] = useState(open)
  if (wasOpen !== open) {
    setWasOpen(open)
    setConflict(undefined)
  }

  async function confirm() {
    setConflict(undefined)
    try {
      await deleteProfile(profile.id)
    } catch (error) {
      const bound = parseRuntimeProfileBoundConflict(error)
      if (bound) setConflict(bound.message || t(($) => $.profiles.delete_dialog.error_bound))
      else
        showFailure(
          error,
          t(($) => $.profiles.delete_dialog.error_generic),
        )
      return
    }
    toast.success(t(($) => $.profiles.delete_dialog.toast_deleted))
    onDeleted()
  }

  return (
    <AlertDialog open={open} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <AlertDialogContent onClick={(event) => event.stopPropagation()}>
        <AlertDialogHeader>
          <AlertDialogTitle>{t(($) => $.profiles.delete_dialog.title)}</AlertDialogTitle>
          <AlertDialogDescription>
            {t(($) => $.profiles.delete_dialog.description, { name: profile.display_name })}
          </AlertDialogDescription>
        </AlertDialogHeader>
        {conflict && (
          <Notice role="alert" tone="warning" icon={<TriangleAlert />}>
            {conflict}
          </Notice>
        )}
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isPending}>{t(($) => $.profiles.delete_dialog.cancel)}</AlertDialogCancel>
          <AlertDialogAction variant="destructive" loading={isPending} onClick={() => void confirm()}>
            {isPending ? t(($) => $.profiles.delete_dialog.deleting) : t(($) => $.profiles.delete_dialog.confirm)}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
