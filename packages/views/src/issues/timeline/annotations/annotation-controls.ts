import type { ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import type { ReactNode } from 'react'

/** What a reply's composer provides to the annotation that is being written. */
export interface AnnotationControls {
  /** Sends the whole reply. */
  submit: () => Promise<void>
  submitting: boolean
  uploading: boolean
  /** The comment that the reply answers was deleted. */
  targetMissing?: boolean
  /** Sending stops runs first. */
  restart: boolean
  /** The reply's text without annotations. */
  draftContent: string
  /** The saved annotations. */
  annotations: readonly ReplyAnnotation[]
  /** The chips of the agents that receive the reply. */
  recipients: ReactNode
}

/** The annotation that is being written. The reply's composer renders it, because it provides the controls for sending. */
export interface AnnotationComposerSlot {
  /** Includes the current text of the note. */
  pending: ReplyAnnotation
  render: (controls: AnnotationControls) => ReactNode
}
