import { cn } from '@quorvel/core/lib/cn.ts'
import { InstantEditor } from '../../../editor/composer/instant-editor.tsx'
import type { DraftComposer } from './use-draft-composer.ts'

interface ComposerTextProps {
  composer: DraftComposer
  issueId: string
  placeholder: string
  /** False for guests, whose comments reach no agents. Read once, when the editor mounts. */
  hasSlashCommands?: boolean
  className?: string
}

/** The text of a comment. Its editor mounts once it is focused, because one for each thread would cost more than rendering all comments. */
export function ComposerText({
  composer,
  issueId,
  placeholder,
  hasSlashCommands = true,
  className,
}: ComposerTextProps) {
  const { lazy, uploads, submitting, editorRef, content } = composer
  return (
    <div
      aria-busy={submitting || undefined}
      className={cn('relative transition-opacity', submitting && 'pointer-events-none opacity-60', className)}
    >
      <InstantEditor
        ref={editorRef}
        lazy={lazy}
        value={content}
        placeholder={placeholder}
        ariaLabel={placeholder}
        onUpdate={composer.onUpdate}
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
  )
}
