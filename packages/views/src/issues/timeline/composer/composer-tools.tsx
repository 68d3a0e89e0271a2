import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { FileUploadButton } from '@quorvel/ui/components/file-upload-button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { SubmitButton } from '@quorvel/ui/components/submit-button.tsx'
import { AtSign } from 'lucide-react'
import { useEffect, useRef, type ReactNode } from 'react'
import { ActionShortcutKeycaps } from '../../../layout/keycaps/action-shortcut-keycaps.tsx'
import { VoiceMicButton } from '../../../voice/voice-mic-button.tsx'
import { VoiceStrip } from '../../../voice/voice-strip.tsx'
import { CommentTriggerChips } from '../recipients/comment-trigger-chips.tsx'
import type { DraftComposer } from './use-draft-composer.ts'

interface ComposerToolbarProps {
  composer: DraftComposer
  /** Shown instead of the list of agents that the comment will start. */
  recipients?: ReactNode
  /** Missing for guests, who can't dictate either. */
  tools?: ReactNode
  className?: string
}

export function ComposerToolbar({ composer, recipients, tools, className }: ComposerToolbarProps) {
  const { voice } = composer
  const reached = recipients || <CommentTriggerChips {...composer.routing.chips} />
  if (voice.showStrip)
    return (
      <div className={`-ml-1.5 flex items-center gap-2 ${className ?? ''}`}>
        <div className="max-w-[45%] min-w-0 overflow-hidden">{reached}</div>
        <VoiceStrip voice={voice} />
      </div>
    )
  return (
    <div className={`-ml-1.5 flex items-center gap-0.5 ${className ?? ''}`}>
      {tools}
      <div className="ml-auto flex min-w-0 items-center gap-2">
        {reached}
        {tools && <VoiceMicButton voice={voice} />}
        <SendButton composer={composer} />
      </div>
    </div>
  )
}

export function ComposerTools({ composer }: { composer: DraftComposer }) {
  const { t } = useT('issues')
  const { lazy, editorRef } = composer
  const { ready } = lazy
  const wantsMention = useRef(false)
  useEffect(() => {
    if (ready && wantsMention.current) editorRef.current?.startMention()
    wantsMention.current = false
  }, [ready, editorRef])
  const mention = () => {
    if (ready) editorRef.current?.startMention()
    else {
      wantsMention.current = true
      composer.focus()
    }
  }
  return (
    <>
      <FileUploadButton multiple onSelect={(file) => lazy.uploadOrQueue([file])} />
      <IconButton label={t(($) => $.comment.mention)} onClick={mention}>
        <AtSign size={16} />
      </IconButton>
    </>
  )
}

function SendButton({ composer }: { composer: DraftComposer }) {
  const { t } = useT('issues')
  const { t: ofEditor } = useT('editor')
  const { uploads, canSend, annotations, targetMissing, routing, submitting, submit } = composer
  const isUploading = uploads.gate.uploading
  const send = t(($) => $.comment.send_tooltip)
  const waiting = ofEditor(($) => $.upload.in_progress)
  if (routing.restartsRuns)
    return (
      <Button
        variant="destructive"
        size="xs"
        loading={submitting}
        disabled={!canSend || isUploading}
        onClick={() => void submit()}
      >
        {t(($) => $.comment.restart_send)}
      </Button>
    )
  const isOnlyQuotes = !canSend && annotations.length > 0 && !targetMissing
  return (
    <SubmitButton
      ariaLabel={isUploading ? waiting : send}
      disabled={!canSend}
      loading={submitting}
      busy={isUploading}
      disabledReason={isUploading ? waiting : isOnlyQuotes ? t(($) => $.reply.annotations.intent_hint) : undefined}
      tooltip={
        <>
          {send}
          <ActionShortcutKeycaps action="send" />
        </>
      }
      onClick={() => void submit()}
    />
  )
}
