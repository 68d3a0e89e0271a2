import { commentDraftKeys } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useCommentComposerStore } from '@quorvel/core/issues/timeline/comment-composer-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useEffect, useEffectEvent } from 'react'
import { FileDropOverlay } from '../../../editor/hooks/file-drop-overlay.tsx'
import { registerComposerFocus } from './composer-focus.ts'
import { CommentRecipients } from './comment-recipients.tsx'
import { composerBox } from './composer-styles.ts'
import { ComposerText } from './composer-text.tsx'
import { ComposerToolbar, ComposerTools } from './composer-tools.tsx'
import { useDraftComposer, type DraftComposerOptions } from './use-draft-composer.ts'

interface CommentInputProps {
  issueId: string
  onSubmit: DraftComposerOptions['onSubmit']
  onAccepted?: (commentId: string) => void
}

/** Begins a new thread. */
export function CommentInput({ issueId, onSubmit, onAccepted }: CommentInputProps) {
  const { t } = useT('issues')
  const isGuest = useIsGuest(useWorkspaceId())
  const isSticky = useCommentComposerStore(({ sticky }) => sticky)
  const composer = useDraftComposer({ issueId, draftKey: commentDraftKeys.new(issueId), onSubmit, onAccepted })
  const { dropZone, lazy, content } = composer
  const focus = useEffectEvent(() => lazy.activate())
  useEffect(() => registerComposerFocus(issueId, () => focus()), [issueId])
  return (
    <div {...dropZone.dropZoneProps} data-qv="comment-composer" className={composerBox}>
      <ComposerText
        composer={composer}
        issueId={issueId}
        placeholder={isGuest ? t(($) => $.comment.guest_placeholder) : t(($) => $.comment.leave_comment_placeholder)}
        className={cn(isSticky && 'max-h-[40vh] overflow-y-auto')}
      />
      <ComposerToolbar
        composer={composer}
        tools={!isGuest && <ComposerTools composer={composer} />}
        recipients={
          isGuest ? (
            <span className="truncate text-caption text-muted-foreground">{t(($) => $.comment.guest_hint)}</span>
          ) : (
            <CommentRecipients issueId={issueId} content={content} />
          )
        }
      />
      {dropZone.isDragOver && <FileDropOverlay />}
    </div>
  )
}
