import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import type { SelectionAction } from './bubble-menu/editor-bubble-menu.tsx'
import type { MentionItem, MentionMode } from './extensions/mention/mention-item.ts'
import type { EditorCollaboration } from './extensions/options.ts'
import type { QuickActionMenu, SlashCommandMode } from './extensions/slash/quick-action-menu.ts'
import type { UploadHandler } from './extensions/upload/upload-result.ts'

/** What holds for an editor's whole life. Give it another `key` to change any of it. */
interface FixedProps {
  /** The text to begin with, for editors that follow no `value`. */
  defaultValue?: string
  /** No mentions, and issue identifiers stay text. */
  disableMentions?: boolean
  mentionMode?: MentionMode
  mentionHideGuests?: boolean
  mentionHideSquads?: boolean
  enableSlashCommands?: boolean
  slashCommandMode?: SlashCommandMode
  /** The text lives in a shared document, and `value` and `defaultValue` mean nothing. */
  collaboration?: EditorCollaboration
}

export interface ContentEditorProps extends FixedProps {
  /** Markdown that the editor follows while the person has no changes of their own. */
  value?: string
  placeholder?: string
  ariaLabel?: string
  /** For the element that is written in. */
  className?: string
  /** How long a pause in typing lasts before `onUpdate` hears, in milliseconds. */
  debounceMs?: number
  /** `base` is the text from outside that the person changed. */
  onUpdate?: (markdown: string, base: string) => void
  /** Without it, what was typed right before the editor goes away is not reported. For every host that saves by `onUpdate`. */
  flushPendingOnUnmount?: boolean
  onSubmit?: () => void
  /** What plain Enter does instead of breaking the line. */
  onEnter?: () => void
  onBlur?: () => void
  onReady?: () => void
  /** Without it, pasted and dropped files are not taken. */
  onUploadFile?: UploadHandler
  onUploadingChange?: (isUploading: boolean) => void
  /** Longer pastes, in characters, become a text file. */
  pasteAsFileThreshold?: number
  /** The files that the text belongs to, by which its links to files are known. */
  attachments?: readonly FileAttachment[]
  mentionContextItems?: readonly MentionItem[]
  quickActionMenu?: QuickActionMenu
  showBubbleMenu?: boolean
  selectionAction?: SelectionAction
  /** The issue that the text belongs to. */
  currentIssueId?: string
  showBlockHandles?: boolean
}
