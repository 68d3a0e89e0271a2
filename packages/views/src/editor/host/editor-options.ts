import type { QueryClient } from '@tanstack/react-query'
import type { ContentEditorProps } from '../content-editor-props.ts'
import type { EditorExtensionOptions, LiveRef } from '../extensions/options.ts'
import type { QuickActionSource } from '../extensions/slash/quick-action-menu.ts'
import type { UploadHandler } from '../extensions/upload/upload-result.ts'
import { resolveIssueIdentifier } from './resolve-issue-identifier.ts'

interface EditorSources {
  queryClient: QueryClient
  uploadRef: LiveRef<UploadHandler | undefined>
  quickActionMenu: QuickActionSource
  onFilesLeftBehind: (names: string[]) => void
}

/** Converts the host's props to the options of the extensions. Props that can change are passed as references. */
export function editorOptions(
  host: LiveRef<ContentEditorProps>,
  { queryClient, uploadRef, quickActionMenu, onFilesLeftBehind }: EditorSources,
): EditorExtensionOptions {
  const live = <Key extends keyof ContentEditorProps>(key: Key): LiveRef<ContentEditorProps[Key]> => ({
    get current() {
      return host.current[key]
    },
  })
  const { mentionMode, disableMentions, mentionHideGuests, mentionHideSquads, ...fixed } = host.current
  return {
    queryClient,
    quickActionMenu,
    onFilesLeftBehind,
    placeholder: () => host.current.placeholder ?? '',
    onSubmitRef: live('onSubmit'),
    onEnterRef: live('onEnter'),
    onUploadFileRef: uploadRef,
    pasteAsFileThresholdRef: live('pasteAsFileThreshold'),
    getMentionContextItems: () => host.current.mentionContextItems ?? [],
    resolveIssueIdentifierRef: { current: (identifier) => resolveIssueIdentifier(queryClient, identifier) },
    mentionMode: mentionMode ?? 'default',
    disableMentions: disableMentions ?? false,
    mentionHideGuests: mentionHideGuests ?? false,
    mentionHideSquads: mentionHideSquads ?? false,
    enableSlashCommands: fixed.enableSlashCommands ?? false,
    slashCommandMode: fixed.slashCommandMode ?? 'skill',
    ...(fixed.collaboration && { collaboration: fixed.collaboration }),
  }
}
