import { cn } from '@quorvel/core/lib/cn.ts'
import { useState } from 'react'
import { ContentEditor } from '../../../editor/content-editor.tsx'
import { handleSendKey } from '../../../modals/send-key.ts'
import type { DraftComposer } from './use-draft-composer.ts'

interface ComposerTextProps {
  composer: DraftComposer
  issueId: string
  placeholder: string
  /** False for guests, whose comments reach no agents. Read once, when the editor mounts. */
  hasSlashCommands?: boolean
  className?: string
}

/**
 * A plain text field until it is focused, because an editor for each thread would cost more than rendering all comments. Text typed before the
 * editor is ready goes into the draft, which the editor then shows.
 */
export function ComposerText({
  composer,
  issueId,
  placeholder,
  hasSlashCommands = true,
  className,
}: ComposerTextProps) {
  const { lazy, uploads, submitting, fieldRef, editorRef, content } = composer
  const [isFieldFocused, setFieldFocused] = useState(false)
  return (
    <div
      aria-busy={submitting || undefined}
      className={cn('relative transition-opacity', submitting && 'pointer-events-none opacity-60', className)}
    >
      {lazy.active && (
        <div hidden={!lazy.ready}>
          <ContentEditor
            ref={editorRef}
            value={content}
            placeholder={placeholder}
            ariaLabel={placeholder}
            debounceMs={100}
            flushPendingOnUnmount
            onUpdate={composer.onUpdate}
            onReady={lazy.onReady}
            onSubmit={() => void composer.submit()}
            onUploadFile={uploads.handleUpload}
            onUploadingChange={uploads.gate.onUploadingChange}
            attachments={uploads.attachments}
            currentIssueId={issueId}
            enableSlashCommands={hasSlashCommands}
            slashCommandMode="command"
            quickActionMenu={composer.quickActionMenu}
          />
        </div>
      )}
      {/* Stays mounted until the editor has the focus. Keys pressed in between would be lost otherwise. */}
      {(!lazy.ready || isFieldFocused) && (
        <textarea
          ref={fieldRef}
          rows={1}
          aria-label={placeholder}
          placeholder={placeholder}
          value={content}
          onChange={({ currentTarget }) => composer.onUpdate(currentTarget.value)}
          onKeyDown={(event) => handleSendKey(event, () => void composer.submit())}
          onFocus={() => {
            setFieldFocused(true)
            lazy.activate(TEXT_END)
          }}
          onBlur={() => setFieldFocused(false)}
          className={cn(
            'written-content block field-sizing-content w-full resize-none bg-transparent outline-none placeholder:text-faint-foreground',
            lazy.ready && 'absolute inset-0 opacity-0',
          )}
        />
      )}
    </div>
  )
}

const TEXT_END = { x: 0, y: 0, anchor: { block: Infinity, offset: 0, bias: 0 } }
