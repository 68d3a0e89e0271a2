import type { RefObject } from 'react'
import type { useCommentAnnotations } from '../../issues/timeline/annotations/use-comment-annotations.tsx'

/** Scrolls to a message. False when the list has no row for it. */
export type RevealChatMessage = (messageId: string) => boolean

/** Notes on passages of an agent's replies, shared by the composer and the message list of a chat. */
export type ChatAnnotations = Omit<ReturnType<typeof useCommentAnnotations>, 'editAnnotation'> & {
  /** The draft that holds the notes. */
  draftKey: string
  /** Set by the message list while it is shown. */
  revealSourceRef: RefObject<RevealChatMessage | null>
  /** False when the note can't be opened. */
  editAnnotation: (id: string, scrollToSource?: boolean) => boolean
}
