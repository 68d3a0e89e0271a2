import { CommentTriggerChips } from '../recipients/comment-trigger-chips.tsx'
import type { AnnotationComposerSlot } from '../annotations/annotation-controls.ts'
import type { DraftComposer } from './use-draft-composer.ts'

interface ComposerAnnotationNoteProps {
  composer: DraftComposer
  slot: AnnotationComposerSlot | undefined
}

/** The note that is being written beside a passage, with everything it needs to send the whole reply. */
export const ComposerAnnotationNote = ({ composer, slot }: ComposerAnnotationNoteProps) =>
  slot?.render({
    submit: composer.submit,
    submitting: composer.submitting,
    uploading: composer.uploads.gate.uploading,
    targetMissing: composer.targetMissing,
    restart: composer.routing.restartsRuns,
    draftContent: composer.content,
    annotations: composer.annotations,
    recipients: <CommentTriggerChips {...composer.routing.chips} />,
  })
