import type { FileAttachment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { referencesAttachment } from '../composer/use-draft-composer.ts'

/** The files of a comment that its text doesn't show by itself. */
export const standaloneAttachments = ({ attachments = [], content = '' }: TimelineEntry): FileAttachment[] =>
  attachments.filter((file) => !referencesAttachment(content, file))
