import type { HocuspocusProvider } from '@hocuspocus/provider'
import type { QueryClient } from '@tanstack/react-query'
import type { Doc } from 'yjs'
import type { IssueIdentifierResolver } from './identifier/issue-identifier-autolink.ts'
import type { MentionItem, MentionMode } from './mention/mention-item.ts'
import type { QuickActionSource, SlashCommandMode } from './slash/quick-action-menu.ts'
import type { UploadHandler } from './upload/upload-result.ts'

/** Holds what its owner may replace at any time: read `current` at the moment of use. */
export interface LiveRef<Value> {
  readonly current: Value
}

/** Someone who writes in a shared document. */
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
}

/** Values hold for the whole life of an editor. What can change comes as a function or a reference. */
export interface EditorExtensionOptions {
  placeholder?: () => string
  queryClient?: QueryClient
  onSubmitRef?: LiveRef<(() => void) | undefined>
  onEnterRef?: LiveRef<(() => void) | undefined>
  onUploadFileRef?: LiveRef<UploadHandler | undefined>
  pasteAsFileThresholdRef?: LiveRef<number | undefined>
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
