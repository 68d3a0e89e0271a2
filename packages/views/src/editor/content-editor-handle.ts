import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import type { TextAnchor } from './utils/text-anchor.ts'

export interface Point {
  x: number
  y: number
}

/** An upload that an earlier mount of the editor started. */
export interface UploadPlaceholder {
  uploadId: string
  filename: string
  size?: number
}

/**
 * What the host of a `ContentEditor` can ask of it, at any time: before the editor exists and after it is gone, questions
 * answer "" or false, commands do nothing, and a wish for the focus is kept until there is an editor.
 */
export interface ContentEditorHandle {
  /** The text as it stands. */
  getMarkdown: () => string
  clearContent: () => void
  focus: () => void
  focusAtCoords: (point: Point) => void
  focusAtAnchor: (anchor: TextAnchor) => void
  blur: () => void
  /** Uploads a file and puts it at the end of the text. */
  uploadFile: (file: File) => void
  hasActiveUploads: () => boolean
  insertUploadPlaceholder: (upload: UploadPlaceholder) => boolean
  /** False when no node carries the id any more. */
  settleUploadPlaceholder: (uploadId: string, result: UploadResult) => boolean
  insertMarkdownAtEnd: (markdown: string) => boolean
  /** Inserts dictated text at the caret, or at the end when the editor never had the focus. */
  insertText: (text: string) => boolean
  /** Writes an "@" at the caret and offers whom to mention. */
  startMention: () => void
  /** The text when `onUpdate` has yet to report it, else null. The caller saves it; `onUpdate` stays silent about it. */
  flushPendingUpdate: () => string | null
  /** Takes over a text from outside, even over edits that were not reported. */
  adoptContent: (markdown: string) => void
}
