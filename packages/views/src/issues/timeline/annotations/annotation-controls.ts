import type { ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import type { ReactNode } from 'react'

/** What the composer of a reply offers to a note that is written beside the passage. */
export interface AnnotationControls {
  /** Sends the whole reply. */
  submit: () => Promise<void>
  submitting: boolean
  uploading: boolean
  /** The comment that the reply answers was deleted. */
  targetMissing?: boolean
  /** Sending stops runs first. */
  restart: boolean
  /** The reply without its notes. */
  draftContent: string
  /** The notes that are saved. */
  annotations: readonly ReplyAnnotation[]
  /** Whom the reply reaches. */
  recipients: ReactNode
}

/** A note that is being written. The composer of its reply draws it, since sending is up to the composer. */
export interface AnnotationComposerSlot {
  /** With the note as it stands. */
  pending: ReplyAnnotation
  render: (controls: AnnotationControls) => ReactNode
}
