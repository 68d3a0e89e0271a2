import type { HocuspocusProvider } from '@hocuspocus/provider'
import type { QueryClient } from '@tanstack/react-query'
import type { Doc } from 'yjs'
import type { IssueIdentifierResolver } from './identifier/issue-identifier-autolink.ts'
import type { MentionItem, MentionMode } from './mention/mention-item.ts'
import type { QuickActionSource, SlashCommandMode } from './slash/quick-action-menu.ts'
import type { UploadHandler } from './upload/upload-result.ts'

/** A reference whose value can change at any time. Read `current` only when it is needed. */
export interface LiveRef<Value> {
  readonly current: Value
}

/** A user who edits a shared document. */
export interface Collaborator {
  id?: string
  kind?: string
  name?: string
  color?: string
}

export interface EditorCollaboration {
  document: Doc
  provider: Pick<HocuspocusProvider, 'awareness'>
  user: Collaborator
  /** Keeps the text connected until the returned function is called, even if its editor is closed. */
  hold?: () => () => void
}

/** The options are fixed for the lifetime of an editor. Values that can change are passed as functions or references. */
export interface EditorExtensionOptions {
  placeholder?: () => string
  queryClient?: QueryClient
  onSubmitRef?: LiveRef<(() => void) | undefined>
  onEnterRef?: LiveRef<(() => void) | undefined>
  onUploadFileRef?: LiveRef<UploadHandler | undefined>
  pasteAsFileThresholdRef?: LiveRef<number | undefined>
  /** Called with the names of pasted files that could not be loaded. */
  onFilesLeftBehind?: (names: string[]) => void
  disableMentions?: boolean
  mentionMode?: MentionMode
  getMentionContextItems?: () => readonly MentionItem[]
  mentionHideGuests?: boolean
  mentionHideSquads?: boolean
  enableSlashCommands?: boolean
  slashCommandMode?: SlashCommandMode
  quickActionMenu?: QuickActionSource
  resolveIssueIdentifierRef?: LiveRef<IssueIdentifierResolver | undefined>
  collaboration?: EditorCollaboration
}
