import { MAX_ANNOTATIONS, type ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Kbd } from '@quorvel/ui/components/kbd.tsx'
import { SubmitButton } from '@quorvel/ui/components/submit-button.tsx'
import { makeReadOnly } from '@quorvel/ui/hooks/use-read-only-while-saving.ts'
import { textFieldsIn } from '@quorvel/ui/lib/typed-text.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { Trash2 } from 'lucide-react'
import { useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { TextFrame } from '../../../editor/composer/text-frame.tsx'
import type { ContentEditorHandle } from '../../../editor/content-editor-handle.ts'
import { ContentEditor } from '../../../editor/content-editor.tsx'
import { EditorOverlayOwnerContext } from '../../../editor/host/overlay-owner.ts'
import { ActionShortcutKeycaps } from '../../../layout/keycaps/action-shortcut-keycaps.tsx'
import { useComposerVoice } from '../../../voice/composer-voice.ts'
import { VoiceMicButton } from '../../../voice/voice-mic-button.tsx'
import { VoiceOverlays } from '../../../voice/voice-overlays.tsx'
import { VoiceStrip } from '../../../voice/voice-strip.tsx'
import type { AnnotationControls } from './annotation-controls.ts'

interface AnnotationComposerProps {
  issueId: string
  /** Key of the draft. Marks menus opened from here, so that a click in them doesn't close the note. */
  owner: string
  annotation: ReplyAnnotation
  /** Whether the note has been saved before. */
  existing: boolean
  /** The number of the note among the saved ones. 0 for a new note. */
  number: number
  editorRef: RefObject<ContentEditorHandle | null>
  controls?: AnnotationControls
  sourceMissing: boolean
  sourceChanged: boolean
  /** Whether the note can be saved. False if the reply already has the maximum number of notes. */
  canSave: boolean
  onChange: (note: string) => void
  /** Called to save the note. Returns whether that succeeded. */
  onSave: (note: string, dismissAfter: boolean) => boolean
  onRemove?: () => void
  onBusyChange: (isBusy: boolean) => void
}

/** Composer for a note on a passage. Can also send the whole reply. */
export function AnnotationComposer(props: AnnotationComposerProps) {
  const { issueId, owner, annotation, existing, number, editorRef, controls, canSave, onSave, onRemove } = props
  const { t } = useT('issues')
  const [firstNote] = useState(annotation.note)
  const [isSending, setSending] = useState(false)
  const isInFlight = useRef(false)
  const isBusy = isSending || controls?.submitting === true
  const textRef = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => (isBusy && textRef.current ? makeReadOnly(textFieldsIn(textRef.current)) : undefined), [isBusy])
  const isBlank = annotation.note.trim() === ''
  const others = (controls?.annotations ?? []).filter(({ id }) => id !== annotation.id).length
  const hasBody = (controls?.draftContent ?? '').trim() !== ''
  const isAlone = others === 0 && !hasBody

  /** The current text of the field, which reports changes with a delay. */
  const readNote = () => {
    const note = editorRef.current?.getMarkdown() ?? ''
    if (note.trim() === '') return undefined
    editorRef.current?.flushPendingUpdate()
    return note
  }
  const save = () => {
    if (isBusy || isInFlight.current || !canSave) return
    const note = readNote()
    if (note !== undefined) onSave(note, true)
  }
  const send = async () => {
    if (!controls || controls.targetMissing || isBusy || isInFlight.current || !canSave) return
    const note = readNote()
    if (note === undefined) return
    isInFlight.current = true
    props.onBusyChange(true)
    setSending(true)
    try {
      if (onSave(note, false)) await controls.submit()
    } finally {
      isInFlight.current = false
      props.onBusyChange(false)
      setSending(false)
    }
  }

  const voice = useComposerVoice({
    insert: (text) => editorRef.current?.insertText(text) ?? false,
    activate: () => editorRef.current?.focus(),
    scope: annotation.id,
    disabled: isBusy,
  })
  const isChanged = props.sourceMissing || props.sourceChanged
  const sendLabel = isAlone ? t(($) => $.comment.send_tooltip) : t(($) => $.reply.annotations.send_all)
  const cannotSend = isBlank || !canSave || !controls || controls.uploading || controls.targetMissing === true
  const notice = 'text-caption text-muted-foreground'
  return (
    <EditorOverlayOwnerContext value={owner}>
      <TextFrame
        focusText={() => editorRef.current?.focus()}
        ref={voice.rootRef}
        onFocusCapture={voice.onFocusCapture}
        aria-busy={isBusy || undefined}
        className="w-96 max-w-[calc(100vw-1rem)] gap-2 rounded-popover bg-popover p-3 text-popover-foreground shadow-(--floating-shadow) ring-1 ring-input"
      >
        <div
          ref={textRef}
          className={cn('max-h-60 overflow-y-auto text-body transition-opacity', isBusy && 'opacity-60')}
        >
          <ContentEditor
            ref={editorRef}
            defaultValue={firstNote}
            ariaLabel={t(($) => $.reply.annotations.note_label)}
            placeholder={t(($) => $.reply.annotations.note_placeholder)}
            showBubbleMenu={false}
            debounceMs={100}
            flushPendingOnUnmount
            onUpdate={props.onChange}
            onEnter={save}
            onSubmit={() => void send()}
            currentIssueId={issueId}
          />
        </div>
        {isChanged && (
          <p role={props.sourceMissing ? 'alert' : undefined} className="text-caption text-warning">
            {t(($) => $.reply.annotations.source_changed)}
          </p>
        )}
        {controls?.targetMissing && (
          <p role="alert" className="text-caption text-destructive">
            {t(($) => $.reply.annotations.target_deleted)}
          </p>
        )}
        {!canSave && <p className={notice}>{t(($) => $.reply.annotations.count_limit, { count: MAX_ANNOTATIONS })}</p>}
        {!isAlone && (
          <p className={notice}>
            {others === 0
              ? t(($) => $.reply.annotations.send_with_body)
              : hasBody
                ? t(($) => $.reply.annotations.send_with_annotations_and_body, { count: others })
                : t(($) => $.reply.annotations.send_with_annotations, { count: others })}
          </p>
        )}
        <VoiceOverlays voice={voice} />
        {voice.showStrip ? (
          <div className="flex items-center gap-2">
            <div className="flex max-w-[60%] min-w-0 items-center overflow-hidden">{controls?.recipients}</div>
            <VoiceStrip voice={voice} />
          </div>
        ) : (
          <div inert={isBusy} className="flex items-center gap-1.5">
            {existing && onRemove && (
              <IconButton size="icon-xs" label={t(($) => $.reply.annotations.remove, { number })} onClick={onRemove}>
                <Trash2 size={14} />
              </IconButton>
            )}
            <div className="ml-auto flex min-w-0 items-center">{controls?.recipients}</div>
            <VoiceMicButton voice={voice} />
            {controls?.restart ? (
              <Button
                variant="destructive"
                size="xs"
                loading={isBusy}
                disabled={cannotSend}
                onClick={() => void send()}
              >
                {t(($) => $.comment.restart_send)}
                <ActionShortcutKeycaps action="send" />
              </Button>
            ) : (
              <SubmitButton
                ariaLabel={sendLabel}
                tooltip={
                  <>
                    {sendLabel}
                    <ActionShortcutKeycaps action="send" />
                  </>
                }
                loading={isBusy}
                disabled={cannotSend}
                onClick={() => void send()}
              />
            )}
            <Button
              variant="outline"
              size="xs"
              aria-label={existing ? t(($) => $.reply.annotations.save) : t(($) => $.reply.annotations.confirm_add)}
              disabled={isBlank || !canSave || isBusy}
              onClick={save}
            >
              {existing ? t(($) => $.reply.annotations.save_short) : t(($) => $.reply.annotations.confirm_add_short)}
              <Kbd aria-hidden>↵</Kbd>
            </Button>
          </div>
        )}
      </TextFrame>
    </EditorOverlayOwnerContext>
  )
}
