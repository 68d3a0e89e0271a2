import { commentDraftKeys } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useCommentComposerStore } from '@quorvel/core/issues/timeline/comment-composer-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Info } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { FileDropOverlay } from '../../../editor/composer/file-drop-overlay.tsx'
import { ReplyAnnotations, type EditAnnotation } from '../annotations/reply-annotations.tsx'
import { VoiceOverlays } from '../../../voice/voice-overlays.tsx'
import { SteerAttachmentNotice } from '../recipients/steer-attachment-notice.tsx'
import { ComposerAnnotationNote } from './composer-annotations.tsx'
import { registerComposerFocus } from './composer-focus.ts'
import { ComposerBox } from '../../../editor/composer/composer-box.tsx'
import { ComposerText } from './composer-text.tsx'
import { ComposerToolbar, ComposerTools } from './composer-tools.tsx'
import { useDraftComposer, type DraftComposerOptions } from './use-draft-composer.ts'

export interface CommentInputProps extends Pick<DraftComposerOptions, 'issueId' | 'onSubmit' | 'annotationComposer'> {
  onAccepted?: (commentId: string) => void
  onEditAnnotation?: EditAnnotation
}

/** By default, a new thread reaches all running agents of the issue. */
const steerTopLevelByDefault = () => true

/** Composer for a new thread. */
export function CommentInput({ onEditAnnotation, ...options }: CommentInputProps) {
  const { t } = useT('issues')
  const { issueId, annotationComposer } = options
  const isGuest = useIsGuest(useWorkspaceId())
  const isSticky = useCommentComposerStore(({ sticky }) => sticky)
  const draftKey = commentDraftKeys.new(issueId)
  const composer = useDraftComposer({ ...options, draftKey, steerByDefault: steerTopLevelByDefault })
  const { dropZone, annotations, routing, voice } = composer
  const focus = useEffectEvent(composer.focus)
  useEffect(() => registerComposerFocus(issueId, () => focus()), [issueId])
  return (
    <>
      <ComposerAnnotationNote composer={composer} slot={annotationComposer} />
      <ComposerBox
        focusText={composer.focus}
        ref={voice.rootRef}
        onFocusCapture={voice.onFocusCapture}
        {...dropZone.dropZoneProps}
        data-qv="comment-composer"
      >
        {routing.attachmentsBlockSteer && <SteerAttachmentNotice />}
        {annotations.length > 0 && (
          <ReplyAnnotations
            draftKey={draftKey}
            annotations={annotations}
            disabled={composer.submitting}
            onEditAnnotation={onEditAnnotation}
          />
        )}
        <ComposerText
          composer={composer}
          issueId={issueId}
          placeholder={isGuest ? t(($) => $.comment.guest_placeholder) : t(($) => $.comment.leave_comment_placeholder)}
          hasSlashCommands={!isGuest}
          className={cn(isSticky && 'max-h-[40vh] overflow-y-auto')}
        />
        <VoiceOverlays voice={voice} />
        <ComposerToolbar
          composer={composer}
          tools={!isGuest && <ComposerTools composer={composer} />}
          recipients={
            isGuest && (
              <span className="flex min-w-0 items-center gap-1.5 text-caption text-muted-foreground">
                <Info size={14} aria-hidden className="flex-none" />
                <span className="truncate">{t(($) => $.comment.guest_hint)}</span>
              </span>
            )
          }
        />
        {dropZone.isDragOver && <FileDropOverlay />}
      </ComposerBox>
    </>
  )
}
