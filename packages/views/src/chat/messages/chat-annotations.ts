import type { RefObject } from 'react'
import type { useCommentAnnotations } from '../../issues/timeline/annotations/use-comment-annotations.tsx'

/** Scrolls to a message. Returns false if the list doesn't contain it. */
export type RevealChatMessage = (messageId: string) => boolean

/** The user's annotations of an agent's replies. Shared by the composer and the message list of a chat. */
export type ChatAnnotations = Omit<ReturnType<typeof useCommentAnnotations>, 'editAnnotation'> & {
  /** The key of the draft that contains the annotations. */
  draftKey: string
  /** A function that scrolls to a message. The message list sets it while it is mounted. */
  revealSourceRef: RefObject<RevealChatMessage | null>
  /** Opens an annotation for editing. Returns false if that isn't possible. */
  editAnnotation: (id: string, scrollToSource?: boolean) => boolean
}
