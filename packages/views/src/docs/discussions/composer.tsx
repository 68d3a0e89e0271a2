import { onCreatedAfterAll } from '@quorvel/core/api/lost-answers.ts'
import { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SubmitButton } from '@quorvel/ui/components/submit-button.tsx'
import { useIsShownAgain } from '@quorvel/ui/hooks/use-is-shown-again.ts'
import { fieldFocusWithin } from '@quorvel/ui/lib/field-styles.ts'
import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { TextFrame } from '../../editor/composer/text-frame.tsx'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { rememberSentComment } from '../../issues/timeline/composer/sent-comment.ts'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'

const drafts = () => useCommentDraftStore.getState()

interface ComposerProps {
  placeholder: string
  submitLabel: string
  /** The field takes the focus when it mounts and whenever this value changes, unless the value is falsy. */
  focusRequest?: unknown
  /** The key under which the draft is stored. It must be one of `commentDraftKeys`. */
  draftKey: string
  /** Sends the text. If the promise rejects, the text stays in the editor. */
  onSubmit: (markdown: string) => Promise<unknown>
  onCancel?: () => void
}

export function Composer({ placeholder, submitLabel, focusRequest, draftKey, onSubmit, onCancel }: ComposerProps) {
  const { t } = useT('docs')
  const editor = useRef<ContentEditorHandle>(null)
  const content = useCommentDraftStore((state) => state.drafts[draftKey]?.content ?? '')
  const isSending = useRef(false)
  const [isPending, setPending] = useState(false)

  const isShownAgain = useIsShownAgain()
  useEffect(() => {
    if (focusRequest && !isShownAgain.current) editor.current?.focus()
  }, [focusRequest, isShownAgain])

  const keepLastWords = () => {
    const text = editor.current?.flushPendingUpdate()
    if (typeof text === 'string') drafts().setDraft(draftKey, text)
  }
  const submit = async () => {
    const markdown = editor.current?.getMarkdown().trim()
    if (!markdown || isSending.current) return
    isSending.current = true
    setPending(true)
    keepLastWords()
    const removeSent = rememberSentComment(draftKey, editor.current, keepLastWords)
    try {
      await onSubmit(markdown)
      keepLastWords()
      removeSent(editor.current)
    } catch (error) {
      removeSent(editor.current, false)
      toast.error(t(($) => $.comments.errors.save))
      onCreatedAfterAll(error, () => {
        if (editor.current?.getMarkdown().trim() === markdown) void submit()
        return false
      })
    } finally {
      isSending.current = false
      setPending(false)
    }
  }
  return (
    <TextFrame
      focusText={() => editor.current?.focus()}
      className={`gap-2 rounded-md border border-input bg-surface px-2.5 py-2 ${fieldFocusWithin}`}
    >
      <div className="max-h-60 overflow-y-auto text-body">
        <ContentEditor
          ref={editor}
          value={content}
          placeholder={placeholder}
          ariaLabel={placeholder}
          debounceMs={0}
          flushPendingOnUnmount
          keepsEndSpace
          mentionHideGuests
          mentionHideSquads
          showBubbleMenu={false}
          onUpdate={(markdown) => drafts().setDraft(draftKey, markdown)}
          onSubmit={() => void submit()}
        />
      </div>
      <div className="flex items-center justify-end gap-1.5">
        {onCancel && (
          <Button variant="ghost" size="sm" disabled={isPending} onClick={onCancel}>
            {t(($) => $.comments.cancel)}
          </Button>
        )}
        <SubmitButton
          ariaLabel={submitLabel}
          tooltip={
            <>
              {submitLabel}
              <ActionShortcutKeycaps action="send" />
            </>
          }
          disabled={content.trim() === ''}
          busy={isPending}
          onClick={() => void submit()}
        />
      </div>
    </TextFrame>
  )
}
