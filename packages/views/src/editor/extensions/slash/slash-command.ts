import { Suggestion } from '@tiptap/suggestion'
import { SlashCommandSchema } from '../../schema/slash-command.ts'
import { createBlockInsertSuggestion } from '../block-menu/create-block-insert-suggestion.ts'
import type { EditorExtensionOptions } from '../options.ts'
import type { CaretMenu } from '../popup/create-caret-menu.ts'
import { createBuiltinCommandSuggestion } from './command-menu.ts'
import { createSlashCommandSuggestion } from './skill-menu.ts'

function chooseMenu({
  enableSlashCommands,
  slashCommandMode = 'skill',
  queryClient,
  quickActionMenu,
  onUploadFileRef,
}: EditorExtensionOptions): CaretMenu | undefined {
  if (!enableSlashCommands) return undefined
  if (slashCommandMode === 'blocks') return createBlockInsertSuggestion(onUploadFileRef ?? { current: undefined })
  if (slashCommandMode === 'command') return quickActionMenu && createBuiltinCommandSuggestion(quickActionMenu)
  return queryClient && createSlashCommandSuggestion(queryClient)
}

/** The chip for a skill. The schema renders it as plain text. */
export const SlashCommandExtension = SlashCommandSchema.configure({ HTMLAttributes: { class: 'slash-command' } })

/** The chip together with the "/" menu. */
export function createSlashCommandExtension(options: EditorExtensionOptions): typeof SlashCommandSchema {
  const menu = chooseMenu(options)
  return SlashCommandExtension.extend({
    addProseMirrorPlugins() {
      return menu ? [Suggestion({ editor: this.editor, ...menu })] : []
    },
  })
}
