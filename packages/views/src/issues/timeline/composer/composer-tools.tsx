import { useT } from '@quorvel/core/lib/use-t.ts'
import { FileUploadButton } from '@quorvel/ui/components/file-upload-button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { SubmitButton } from '@quorvel/ui/components/submit-button.tsx'
import { AtSign } from 'lucide-react'
import { useEffect, useRef, type ReactNode, type SyntheticEvent } from 'react'
import { ActionShortcutKeycaps } from '../../../layout/keycaps/action-shortcut-keycaps.tsx'
import type { DraftComposer } from './use-draft-composer.ts'

/** The caret stays where it is. */
const keepFocus = (event: SyntheticEvent) => event.preventDefault()

interface ComposerToolbarProps {
  composer: DraftComposer
  /** Whom the text reaches. */
  recipients: ReactNode
  tools?: ReactNode
}

// placeholder: dictation, beside the other tools
export function ComposerToolbar({ composer, recipients, tools }: ComposerToolbarProps) {
  return (
    // It only keeps the caret in the text; everything in it is a control of its own.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div className="-ml-1.5 flex items-center gap-0.5" onMouseDown={keepFocus}>
      {tools}
      <div className="ml-auto flex min-w-0 items-center gap-2">
        {recipients}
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
      lazy.activate()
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
  const { uploads, isEmpty, submitting, submit } = composer
  const isUploading = uploads.gate.uploading
  const send = t(($) => $.comment.send_tooltip)
  const waiting = ofEditor(($) => $.upload.in_progress)
  return (
    <SubmitButton
      ariaLabel={isUploading ? waiting : send}
      disabled={isEmpty}
      loading={submitting}
      busy={isUploading}
      disabledReason={isUploading ? waiting : undefined}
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
