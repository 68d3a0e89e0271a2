/*
 * Asks before a comment is deleted and tells the reader what happens to its replies. It deletes
 * nothing itself: the caller owns the open state and acts in onConfirm.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Confirm } from '../../../modals/confirm.tsx'

interface DeleteCommentDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onConfirm: () => void
  hasReplies: boolean
}

export function DeleteCommentDialog({ open, onOpenChange, onConfirm, hasReplies }: DeleteCommentDialogProps) {
  const { t } = useT('issues')
  // Matters only if there are replies. With replies, a set flag gives the text that says they are
  // kept, and an unset one the text for deleting with replies.
  const keepsReplies = useConfigStore((config) => config.commentDeleteKeepRepliesSupported)
  return (
    <Confirm
      open={open}
      onOpenChange={onOpenChange}
      title={t(($) => $.comment.delete_title)}
      description={
        !hasReplies
          ? t(($) => $.comment.delete_desc)
          : keepsReplies
            ? t(($) => $.comment.delete_desc_replies_kept)
            : t(($) => $.comment.delete_desc_with_replies)
      }
      cancelLabel={t(($) => $.comment.cancel_action)}
      confirmLabel={t(($) => $.comment.delete_action)}
      destructive
      onConfirm={onConfirm}
    />
  )
}
