import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import { FileUploadButton } from '@quorvel/ui/components/file-upload-button.tsx'
import { useImperativeHandle, type Ref } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { FileDropOverlay } from '../../../editor/composer/file-drop-overlay.tsx'
import { ReplyAnnotations, type EditAnnotation } from '../annotations/reply-annotations.tsx'
import { VoiceMicButton } from '../../../voice/voice-mic-button.tsx'
import { VoiceOverlays } from '../../../voice/voice-overlays.tsx'
import { SteerAttachmentNotice } from '../recipients/steer-attachment-notice.tsx'
import { ComposerAnnotationNote } from './composer-annotations.tsx'
import { ComposerBox } from '../../../editor/composer/composer-box.tsx'
import { ComposerText } from './composer-text.tsx'
import { ComposerToolbar, ComposerTools } from './composer-tools.tsx'
import { IDLE_TOOLS, useComposerExpanded, useComposerFocus } from './use-composer-focus.ts'
import { useDraftComposer, type DraftComposerOptions } from './use-draft-composer.ts'

export interface ReplyInputHandle {
  focus: () => void
}

interface ReplyInputProps extends Omit<DraftComposerOptions, 'parentId' | 'steerByDefault'> {
  handleRef?: Ref<ReplyInputHandle>
  /** The comment to reply to. The draft's own target takes precedence. */
  parentId: string
  placeholder?: string
  /** The type and id of the signed-in member, for the avatar. */
  avatarType: ActorType
  avatarId: string
  size?: 'default' | 'sm'
  /** Whether the reply is added to a running turn by default. If undefined, it isn't. */
  steerByDefault?: DraftComposerOptions['steerByDefault']
  onEditAnnotation?: EditAnnotation
}

const NEVER_STEER_BY_DEFAULT = () => false

/** Composer for a reply. One line high while it is empty and not focused. */
export function ReplyInput({
  handleRef,
  placeholder,
  avatarType,
  avatarId,
  size = 'default',
  onEditAnnotation,
  steerByDefault = NEVER_STEER_BY_DEFAULT,
  ...options
}: ReplyInputProps) {
  const { t } = useT('issues')
  const { issueId, draftKey, annotationComposer } = options
  const composer = useDraftComposer({ ...options, steerByDefault })
  const { dropZone, lazy, isEmpty, annotations, routing, submitting, targetMissing, voice } = composer
  const { focused, ...focusHandlers } = useComposerFocus()
  const isExpanded = useComposerExpanded(
    focused ||
      !isEmpty ||
      annotations.length > 0 ||
      routing.hasChips ||
      submitting ||
      composer.uploads.gate.uploading ||
      voice.showStrip,
  )
  useImperativeHandle(handleRef, () => ({ focus: composer.focus }))
  return (
    <>
      <ComposerAnnotationNote composer={composer} slot={annotationComposer} />
      <div className="flex items-start gap-3">
        <ActorAvatar
          actorType={avatarType}
          actorId={avatarId}
          size={size === 'sm' ? 'sm' : 'md'}
          profileLink={false}
          className="mt-1.5"
        />
        <ComposerBox
          focusText={composer.focus}
          ref={voice.rootRef}
          onFocusCapture={voice.onFocusCapture}
          {...dropZone.dropZoneProps}
          {...focusHandlers}
          className={cn('min-w-0 flex-1', !isExpanded && 'py-1.5')}
        >
          {routing.attachmentsBlockSteer && <SteerAttachmentNotice />}
          {draftKey && annotations.length > 0 && (
            <>
              {targetMissing && (
                <p role="alert" className="text-caption text-destructive">
                  {t(($) => $.reply.annotations.target_deleted)}
                </p>
              )}
              <ReplyAnnotations
                draftKey={draftKey}
                annotations={annotations}
                disabled={submitting}
                onEditAnnotation={onEditAnnotation}
              />
            </>
          )}
          <div className="flex items-center gap-2">
            <ComposerText
              composer={composer}
              issueId={issueId}
              placeholder={placeholder ?? t(($) => $.reply.placeholder)}
              className="min-w-0 flex-1"
            />
            {!isExpanded && (
              <span {...{ [IDLE_TOOLS]: '' }} className="-mr-1.5 flex flex-none items-center">
                <FileUploadButton size="sm" multiple onSelect={(file) => lazy.uploadOrQueue([file])} />
                <VoiceMicButton voice={voice} size="sm" />
              </span>
            )}
          </div>
          <VoiceOverlays voice={voice} />
          {isExpanded && (
            <ComposerToolbar
              composer={composer}
              tools={<ComposerTools composer={composer} />}
              className="animate-in duration-150 fade-in slide-in-from-top-1 motion-reduce:animate-none"
            />
          )}
          {dropZone.isDragOver && <FileDropOverlay />}
        </ComposerBox>
      </div>
    </>
  )
}
