import { MentionSchema } from '../../schema/mention.ts'
import type { EditorExtensionOptions } from '../options.ts'

// placeholder: the "@" menu, and mentions as chips
export function createMentionExtension(_options: EditorExtensionOptions): typeof MentionSchema {
  return MentionSchema.configure({ HTMLAttributes: { class: 'mention' } })
}
