import { cn } from '@quorvel/core/lib/cn.ts'
import { ContentEditor } from '../../../editor/content-editor.tsx'
import type { DraftComposer } from './use-draft-composer.ts'

interface ComposerTextProps {
  composer: DraftComposer
  issueId: string
  placeholder: string
  className?: string
}

/** Plain text until somebody wants to write: an editor for each thread would cost more than all of their comments. */
// placeholder: the "/" menu with quick actions and skills
export function ComposerText({ composer, issueId, placeholder, className }: ComposerTextProps) {
  const { lazy, uploads, submitting, editorRef, content } = composer
  return (
    <div
      aria-busy={submitting || undefined}
      className={cn('transition-opacity', submitting && 'pointer-events-none opacity-60', className)}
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
          />
        </div>
      )}
      {!lazy.ready && (
        <button
          type="button"
          className="written-content block w-full cursor-text text-left text-faint-foreground"
          onClick={() => lazy.activate()}
        >
          {placeholder}
        </button>
      )}
    </div>
  )
}
