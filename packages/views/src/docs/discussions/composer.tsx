import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { SubmitButton } from '@quorvel/ui/components/submit-button.tsx'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import { ContentEditor } from '../../editor/content-editor.tsx'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'

/** Unsent messages by discussion. A composer unmounts when its card closes, so it can't hold its text itself. */
export type UnsentTexts = Map<string, string>

interface ComposerProps {
  placeholder: string
  submitLabel: string
  focusAtStart?: boolean
  unsent: UnsentTexts
  /** The message's key in `unsent`. */
  unsentKey: string
  /** If it rejects, the text stays in the editor. */
  onSubmit: (markdown: string) => Promise<unknown>
  onCancel?: () => void
}

export function Composer({
  placeholder,
  submitLabel,
  focusAtStart = false,
  unsent,
  unsentKey,
  onSubmit,
  onCancel,
}: ComposerProps) {
  const { t } = useT('docs')
  const editor = useRef<ContentEditorHandle>(null)
  const [firstText] = useState(() => unsent.get(unsentKey) ?? '')
  const [isBlank, setBlank] = useState(firstText.trim() === '')
  const isSending = useRef(false)
  const [isPending, setPending] = useState(false)

  const submit = async () => {
    const markdown = editor.current?.getMarkdown().trim()
    if (!markdown || isSending.current) return
    isSending.current = true
    setPending(true)
    try {
      await onSubmit(markdown)
      unsent.delete(unsentKey)
      editor.current?.clearContent()
      setBlank(true)
    } catch {
      toast.error(t(($) => $.comments.errors.save))
    } finally {
      isSending.current = false
      setPending(false)
    }
  }
  return (
    <div className="flex flex-col gap-2 rounded-md border border-input bg-surface px-2.5 py-2 focus-within:border-ring">
      <div className="max-h-60 overflow-y-auto text-body">
        <ContentEditor
          ref={editor}
          defaultValue={firstText}
          placeholder={placeholder}
          ariaLabel={placeholder}
          debounceMs={0}
          mentionHideGuests
          mentionHideSquads
          showBubbleMenu={false}
          onReady={() => focusAtStart && editor.current?.focus()}
          onUpdate={(markdown) => {
            unsent.set(unsentKey, markdown)
            setBlank(markdown.trim() === '')
          }}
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
          disabled={isBlank}
          busy={isPending}
          onClick={() => void submit()}
        />
      </div>
    </div>
  )
}
