import { useT } from '@quorvel/core/lib/use-t.ts'
import { useEffect, useEffectEvent } from 'react'
import { FileDropOverlay } from '../../../editor/hooks/file-drop-overlay.tsx'
import { CommentRecipients } from './comment-recipients.tsx'
import { composerBox } from './composer-styles.ts'
import { ComposerText } from './composer-text.tsx'
import { ComposerToolbar, ComposerTools } from './composer-tools.tsx'
import { useDraftComposer, type DraftComposerOptions } from './use-draft-composer.ts'

interface ReplyInputProps extends DraftComposerOptions {
  /** The comment that the reply answers. */
  parentId: string
  /** Another value puts the caret into it. */
  focusRequest: number
  onEscape: () => void
}

/** Answers within a thread. */
export function ReplyInput({ parentId, focusRequest, onEscape, ...options }: ReplyInputProps) {
  const { t } = useT('issues')
  const composer = useDraftComposer(options)
  const { dropZone, lazy, content, isEmpty } = composer
  const focus = useEffectEvent(() => lazy.activate())
  useEffect(() => {
    if (focusRequest > 0) focus()
  }, [focusRequest])
  return (
    <div
      {...dropZone.dropZoneProps}
      role="presentation"
      className={composerBox}
      onKeyDown={(event) => {
        if (event.key === 'Escape' && !event.defaultPrevented && isEmpty) onEscape()
      }}
    >
      <ComposerText composer={composer} issueId={options.issueId} placeholder={t(($) => $.reply.placeholder)} />
      <ComposerToolbar
        composer={composer}
        tools={<ComposerTools composer={composer} />}
        recipients={<CommentRecipients issueId={options.issueId} content={content} parentId={parentId} />}
      />
      {dropZone.isDragOver && <FileDropOverlay />}
    </div>
  )
}
