import type { ReplyAnnotation } from '@quorvel/core/drafts/reply-annotations.ts'
import type { ReactNode } from 'react'

/** What a reply's composer provides to the annotation that is being written. */
export interface AnnotationControls {
  /** Sends the whole reply. */
  submit: () => Promise<void>
  submitting: boolean
  uploading: boolean
  /** Whether the comment that the reply answers was deleted. */
  targetMissing?: boolean
  /** Whether sending the reply stops and restarts runs. */
  restart: boolean
  /** The reply's text without annotations. */
  draftContent: string
  /** The saved annotations. */
  annotations: readonly ReplyAnnotation[]
  /** The chips that show which agents receive the reply. */
  recipients: ReactNode
}

/** The annotation that is being written. The reply's composer renders it, because it provides the controls for sending. */
export interface AnnotationComposerSlot {
  /** The annotation with the current text of its note. */
  pending: ReplyAnnotation
  render: (controls: AnnotationControls) => ReactNode
}
