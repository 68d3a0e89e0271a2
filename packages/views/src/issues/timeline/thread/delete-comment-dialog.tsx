import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@quorvel/ui/components/ui/alert-dialog.tsx'

interface DeleteCommentDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onConfirm: () => void
  hasReplies: boolean
}

export function DeleteCommentDialog({ open, onOpenChange, onConfirm, hasReplies }: DeleteCommentDialogProps) {
  const { t } = useT('issues')
  const keepsReplies = useConfigStore((config) => config.commentDeleteKeepRepliesSupported)
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t(($) => $.comment.delete_title)}</AlertDialogTitle>
          <AlertDialogDescription>
            {!hasReplies
              ? t(($) => $.comment.delete_desc)
              : keepsReplies
                ? t(($) => $.comment.delete_desc_replies_kept)
                : t(($) => $.comment.delete_desc_with_replies)}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t(($) => $.comment.cancel_action)}</AlertDialogCancel>
          <AlertDialogAction
            variant="destructive"
            onClick={() => {
              onOpenChange(false)
              onConfirm()
            }}
          >
            {t(($) => $.comment.delete_action)}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
