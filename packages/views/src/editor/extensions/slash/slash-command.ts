import { SlashCommandSchema } from '../../schema/slash-command.ts'
import type { EditorExtensionOptions } from '../options.ts'

// placeholder: the "/" menu of skills, commands or blocks
export function createSlashCommandExtension(_options: EditorExtensionOptions): typeof SlashCommandSchema {
  return SlashCommandSchema.configure({ HTMLAttributes: { class: 'slash-command' } })
}
